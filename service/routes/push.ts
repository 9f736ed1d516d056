import type { PushSetting } from '../../src/api/modules/push'
import type { Service } from '../service'
import { userSlice } from '../state'

export const pushSettingOf = userSlice<PushSetting>(() => ({
  pushEnabled: true,
  followEnabled: true,
  reactionEnabled: true,
  commentEnabled: true,
  murmurEnabled: true,
  vaultEnabled: true,
  wacalEnabled: true,
  noticeEnabled: true,
}))

export function push(service: Service) {
  service.on('GET /user/push-setting', pushSettingOf)
  service.on('PUT /user/push-setting', call => void Object.assign(pushSettingOf(call), call.body))
}
