import { lineFor } from '../language'
import type { Service } from '../service'
import { pairingOf } from './device'

export function deviceProvisioning(service: Service) {
  service.on('GET /device-provisioning/config', () => ({ bleEnabled: true }))

  // This reply has no envelope. The proof is the one that the local phone's dolls expect.
  service.on('POST /device-provisioning/authorize', call => {
    const { client_id: clientId, mac_address: macAddress } = call.body
    if (!clientId || !macAddress) {
      const error = lineFor(call, { zh: '无法识别这台设备', en: 'This device could not be recognized' })
      return Response.json({ authorized: false, error })
    }
    pairingOf(call).macAddress = macAddress
    return Response.json({ authorized: true, pop: `proof-of-${clientId}` })
  })
}
