import { call, omitEmpty, type Id } from '../call'

const links = { shopXhsUrl: '', shopTaobaoUrl: '', socialXhsUrl: '', socialDouyinUrl: '' }
const getLinks = call<Partial<typeof links>>()('GET /app/mind-access/links')

export const device = {
  getAgentBindDevices: call()('GET /device/bind/{agentId}'),
  bindDevice: call()('POST /device/bind/{agentId}/{code}'),
  unbindDevice: call()('POST /device/unbind', (deviceId: Id) => ({ deviceId })),
  updateDeviceInfo: call()('PUT /device/update/{deviceId}'),
  manualAddDevice: call()('POST /device/manual-add'),
  /** The shop and social pages; a text is empty where there is none. */
  getMindAccessLinks: async () => ({ ...links, ...omitEmpty((await getLinks()).data ?? {}) }),
}
