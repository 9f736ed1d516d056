import { call } from '../call'

export type PushCategory = 'follow' | 'reaction' | 'comment' | 'murmur' | 'vault' | 'wacal' | 'notice'

/** Which notifications the service sends; `pushEnabled` is the master switch. Only an explicit false is off. */
export type PushSetting = Record<`${'push' | PushCategory}Enabled`, boolean>

interface PushDevice {
  clientId: string
  platform: string
  deviceModel: string
  appVersion: string
  pushChannel: string
}

export const push = {
  registerDevice: call<void, PushDevice>({ asksLogin: false })('POST /user/devices'),
  unregisterDevice: call<void>()('DELETE /user/devices/{clientId}'),
  getSetting: call<Partial<PushSetting> | null>()('GET /user/push-setting'),
  updateSetting: call<void, Partial<PushSetting>>()('PUT /user/push-setting'),
}
