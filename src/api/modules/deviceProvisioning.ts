import { call } from '../call'

export const deviceProvisioning = {
  getProvisioningConfig: call()('GET /device-provisioning/config'),
  authorizeDevice: call()('POST /device-provisioning/authorize', (client_id: any, mac_address: any) => ({
    client_id,
    mac_address,
  })),
}
