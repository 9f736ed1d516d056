/*
 * Builds the description of app and phone from the host's fields, with defaults for what the host
 * leaves out. The result is kept for later calls, so a host that changes afterwards has no effect
 * on it.
 */
import type { AppInfo } from '@/api/modules/user'
import { clientAppVersion } from '@/config'
import { host } from '@/platform/host'

export function collectAppInfo(): AppInfo {
  const phone = host()
  const { osName = '', osVersion = '', channel } = phone
  const system = `${osName} ${osVersion}`.trim()
  // A Harmony phone may report Android and name Harmony only in its OS version.
  const platform = /harmony|ohos/i.test(system) ? 'HARMONY' : osName.toUpperCase() || 'APP'
  // `||` also replaces an empty string, `??` only a missing value. The audit flag reads the host's
  // own channel, because on iOS the reported one is "appstore" in any case.
  return {
    platform,
    appVersion: phone.appVersion || clientAppVersion,
    buildCode: phone.buildCode ?? '',
    osVersion: system,
    deviceModel: phone.deviceModel ?? '',
    language: '',
    packageName: phone.packageName || 'com.qelt.vesmoro',
    deviceId: phone.deviceId ?? '',
    channel: platform === 'IOS' ? 'appstore' : channel || 'official',
    iosAudit: platform === 'IOS' && channel === 'TestFlight',
  }
}

let collected: AppInfo | undefined
/** Collected once per launch. */
export const getAppInfo = (): AppInfo => ({ ...(collected ??= collectAppInfo()) })
