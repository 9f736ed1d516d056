import { call, customCall, mapResult } from '../call'
import { ApiError, type Envelope } from '../errors'
import { apiRequest } from '../http'

/** These fields stand beside `data`, not in it. */
interface Authorization extends Envelope {
  authorized?: boolean
  pop: string
  error?: string
}

export const deviceProvisioning = {
  getProvisioningConfig: mapResult(
    call<{ bleEnabled?: boolean } | null>()('GET /device-provisioning/config'),
    ({ data }) => ({ bleEnabled: Boolean(data?.bleEnabled) }),
  ),

  /** Asks whether this doll may be set up. `pop` opens the secure session with it. */
  authorizeDevice: customCall<never, { client_id: string; mac_address: string }>()(
    'POST /device-provisioning/authorize',
    async (doll: { clientId: string; macAddress: string }): Promise<{ pop: string }> => {
      const body = { client_id: doll.clientId, mac_address: doll.macAddress }
      const request = apiRequest('POST', '/device-provisioning/authorize', body, { secretResponse: true })
      const reply = (await request.catch(error => {
        // A refusal may also come with an error status or code.
        if (error instanceof ApiError && error.data && 'error' in error.data)
          return { ...error.data, authorized: false }
        throw error
      })) as Authorization
      if (reply.authorized === true) return reply
      throw new ApiError(200, { ...reply, msg: reply.error }, reply.error || 'UNKNOWN_ERROR')
    },
  ),
}
