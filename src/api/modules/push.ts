import { call } from '../call'

export const push = {
  registerDevice: call()('POST /user/devices'),
  unregisterDevice: call()('DELETE /user/devices/{clientId}'),
  getSetting: call()('GET /user/push-setting'),
  updateSetting: call()('PUT /user/push-setting'),
}
