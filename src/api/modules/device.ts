import { call } from '../call'

export const device = {
  getAgentBindDevices: call()('GET /device/bind/{agentId}'),
  unbindDevice: call()('POST /device/unbind', (deviceId: any) => ({ deviceId })),
  bindDevice: call()('POST /device/bind/{agentId}/{code}'),
  updateDeviceInfo: call()('PUT /device/update/{deviceId}'),
  getMindAccessLinks: call()('GET /app/mind-access/links'),
}
