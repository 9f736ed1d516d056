import { call, mapResult, omitEmpty, type Id } from '../call'

export interface BoundDevice {
  id: string
  agentId: string
  alias: string
  macAddress: string
}

const links = { shopXhsUrl: '', shopTaobaoUrl: '', socialXhsUrl: '', socialDouyinUrl: '' }

export const device = {
  getAgentBindDevices: call<BoundDevice[] | null>()('GET /device/bind/{agentId}'),
  bindDevice: call()('POST /device/bind/{agentId}/{code}'),
  unbindDevice: call()('POST /device/unbind', (deviceId: Id) => ({ deviceId })),
  updateDeviceInfo: call()('PUT /device/update/{deviceId}'),
  manualAddDevice: call()('POST /device/manual-add'),
  /** The shop and social pages; a missing link is an empty string. */
  getMindAccessLinks: mapResult(
    call<Partial<typeof links> | null>()('GET /app/mind-access/links'),
    ({ data }) => ({ ...links, ...omitEmpty(data ?? {}) }),
  ),
}
