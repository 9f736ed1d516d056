import { connectPhone, pushDevicesOf, pushSettingOf } from '../messages/push'
import type { Service } from '../service'

export function push(service: Service) {
  service.on('GET /user/push-setting', pushSettingOf)
  service.on('PUT /user/push-setting', call => void Object.assign(pushSettingOf(call), call.body), {
    keepsFlags: true,
  })
  service.on('POST /user/devices', call => {
    const { body, user, locale } = call
    pushDevicesOf(call).set(body.clientId, { userId: user.id, locale })
  })
  service.on('DELETE /user/devices/{clientId}', call => {
    const devices = pushDevicesOf(call)
    if (devices.get(call.params.clientId)?.userId === call.user.id) devices.delete(call.params.clientId)
  })
  service.onSocket('/local-phone/push', connectPhone)
}
