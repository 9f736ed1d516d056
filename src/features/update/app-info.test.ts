/*
 * Checks how the fields of the host object on `window` become the description of the app. The
 * tests call `collectAppInfo` directly, since `getAppInfo` would keep the first host's result for
 * all later cases.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { collectAppInfo } from './app-info'

afterEach(() => vi.unstubAllGlobals())

/** A host may be an object whose fields are getters of its class. */
class NativeHost {
  /**
   * The getter sits on the prototype, so copying the host's own fields would lose the version.
   */
  get appVersion() {
    return '2.3.4'
  }
}

test('the version is read from any kind of host', () => {
  vi.stubGlobal('window', { quenvaleHost: new NativeHost() })
  expect(collectAppInfo().appVersion).toBe('2.3.4')
})

// The expected values are platform, system, channel and audit flag; the last row shows the
// defaults for an empty host.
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
