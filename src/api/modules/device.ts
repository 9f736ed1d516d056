import { call, listCall, mapResult, omitEmpty, type Id } from '../call'

export interface BoundDevice {
  id: string
  agentId: string
  /** The user's remark. */
  alias?: string | null
  macAddress: string
  /** The model's code; the dictionary "FIRMWARE_TYPE" has its name. */
  board: string
  /** The firmware's version. */
  appVersion: string
  /** 1 = the firmware updates itself. */
  autoUpdate: number
  createDate: string
  lastConnectedAt?: string | number | null
}

export type DeviceChange = Partial<Pick<BoundDevice, 'alias' | 'autoUpdate'>>

const links = { shopXhsUrl: '', shopTaobaoUrl: '', socialXhsUrl: '', socialDouyinUrl: '' }
export type MindAccessLinks = typeof links

const strict = true

export const device = {
  getAgentBindDevices: listCall<BoundDevice>({ strict })('GET /device/bind/{agentId}'),
  bindDevice: call<void>({ strict })('POST /device/bind/{agentId}/{code}'),
  unbindDevice: call<void>({ strict })('POST /device/unbind', (deviceId: Id) => ({ deviceId })),
  updateDeviceInfo: call<void, DeviceChange>({ strict })('PUT /device/update/{deviceId}'),
  manualAddDevice: call()('POST /device/manual-add'), // for a later page
  /** The shop and social pages; a missing link is an empty string. */
  getMindAccessLinks: mapResult(
    call<Partial<MindAccessLinks> | null>()('GET /app/mind-access/links'),
    ({ data }) => ({ ...links, ...omitEmpty(data ?? {}) }),
  ),
}
