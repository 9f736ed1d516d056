import { afterEach, expect, test, vi } from 'vitest'
import { collectAppInfo } from './app-info'

afterEach(() => vi.unstubAllGlobals())

test.each([
  [{ osName: 'Android', osVersion: '14', channel: 'huawei' }, ['ANDROID', 'Android 14', 'huawei', false]],
  [{ osName: 'Android', osVersion: 'HarmonyOS 4' }, ['HARMONY', 'Android HarmonyOS 4', 'official', false]],
  [{ osName: 'iOS', osVersion: '18', channel: 'TestFlight' }, ['IOS', 'iOS 18', 'appstore', true]],
  [{}, ['APP', '', 'official', false]],
])('the host %j is described to the service', (quenvaleHost, expected) => {
  vi.stubGlobal('window', { quenvaleHost })
  const { platform, osVersion, channel, iosAudit } = collectAppInfo()
  expect([platform, osVersion, channel, iosAudit]).toEqual(expected)
})
