import { call, mapResult } from '../call'
import { ApiError, apiRequest } from '../http'

export const deviceProvisioning = {
  getProvisioningConfig: mapResult(
    call<{ bleEnabled?: boolean } | null>()('GET /device-provisioning/config'),
    ({ data }) => ({ bleEnabled: Boolean(data?.bleEnabled) }),
  ),

  /** Asks whether this doll may be set up. `pop` opens the secure session with it. */
  async authorizeDevice(doll: { clientId: string; macAddress: string }): Promise<{ pop: string }> {
    const body = { client_id: doll.clientId, mac_address: doll.macAddress }
    const reply = await apiRequest('POST', '/device-provisioning/authorize', body)
    if (reply.authorized === true) return reply
    throw new ApiError(200, { ...reply, msg: reply.error }, reply.error || 'UNKNOWN_ERROR')
  },
}
