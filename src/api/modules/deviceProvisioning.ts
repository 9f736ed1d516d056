import { call } from '../call'
import { ApiError, apiRequest } from '../http'

const getConfig = call()('GET /device-provisioning/config')

export const deviceProvisioning = {
  getProvisioningConfig: async () => ({ bleEnabled: Boolean((await getConfig()).data?.bleEnabled) }),

  /** Asks whether this doll may be set up. `pop` opens the secure session with it. */
  async authorizeDevice(doll: { clientId: string; macAddress: string }): Promise<{ pop: string }> {
    const body = { client_id: doll.clientId, mac_address: doll.macAddress }
    const reply = await apiRequest('POST', '/device-provisioning/authorize', body)
    if (reply.authorized === true) return reply
    throw new ApiError(200, { ...reply, msg: reply.error }, reply.error || 'UNKNOWN_ERROR')
  },
}
