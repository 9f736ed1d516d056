import type { Id } from '../../src/api/call'
import type { BoundDevice } from '../../src/api/modules/device'
import { ownAgent } from '../agents'
import { dateTimeAgo } from '../dates'
import { byId, removeEntry } from '../records'
import { Refusal, type Call, type Service } from '../service'
import { sampleUserId, userSlice } from '../state'

function newDevice(number: number, agentId: string): BoundDevice {
  return {
    id: String(6000 + number),
    agentId,
    alias: '',
    macAddress: `24:6F:28:AA:10:${String(number).padStart(2, '0')}`,
    board: 'vesmoro-s1',
    appVersion: '1.8.2',
    autoUpdate: 1,
    createDate: dateTimeAgo(0),
    lastConnectedAt: dateTimeAgo(0),
  }
}

const sampleDevices = (): BoundDevice[] => [
  {
    ...newDevice(1, '2001'),
    alias: '月见的小夜灯',
    createDate: dateTimeAgo(900),
    lastConnectedAt: dateTimeAgo(2),
  },
  {
    ...newDevice(2, '2001'),
    alias: '书桌上的那只',
    board: 'vesmoro-mini',
    appVersion: '1.6.0',
    autoUpdate: 0,
    createDate: dateTimeAgo(700),
    lastConnectedAt: dateTimeAgo(300),
  },
]

/** The hardware that dolls speak through. */
export const devicesOf = userSlice(user => (user.id === sampleUserId ? sampleDevices() : []))

/** `macAddress` is the device that was last authorised for Bluetooth pairing: the next code comes from it. */
export const pairingOf = userSlice(() => ({ macAddress: '', lastNumber: 2 }))

/** The pairing code that every simulated device announces; any other counts as expired. */
const pairingCode = '123456'

/** Checks the pairing code, and returns a function that binds its device to a doll. */
export function findDevice(call: Call, code: string) {
  if (code !== pairingCode)
    throw new Refusal(10051, {
      zh: '验证码不正确或已过期，请听设备重新播报',
      en: 'Wrong or expired code, please listen to the device again',
    })
  return (agentId: string) => {
    const pairing = pairingOf(call)
    const device = newDevice(++pairing.lastNumber, agentId)
    devicesOf(call).push({ ...device, macAddress: pairing.macAddress || device.macAddress })
    pairing.macAddress = ''
  }
}

const ownDevice = (call: Call, id: Id): BoundDevice =>
  byId(devicesOf(call), id, { zh: '这台设备已经解绑了', en: 'This device is already unbound' })

const firmwareTypes = [
  { key: 'vesmoro-s1', name: 'Vesmoro S1' },
  { key: 'vesmoro-mini', name: 'Vesmoro Mini' },
]

export function device(service: Service) {
  service.on('GET /device/bind/{agentId}', call => {
    const { agentId } = ownAgent(call)
    return devicesOf(call).filter(one => one.agentId === agentId)
  })
  service.on('POST /device/bind/{agentId}/{code}', call =>
    findDevice(call, call.params.code)(ownAgent(call).agentId),
  )
  service.on('POST /device/unbind', call => {
    removeEntry(devicesOf(call), ownDevice(call, call.body.deviceId))
  })
  service.on('PUT /device/update/{deviceId}', call => {
    const device = ownDevice(call, call.params.deviceId)
    const { alias = device.alias, autoUpdate = device.autoUpdate } = call.body
    Object.assign(device, { alias, autoUpdate })
  })
  service.on('GET /admin/dict/data/type/{dictType}', ({ params }) =>
    params.dictType === 'FIRMWARE_TYPE' ? firmwareTypes : [],
  )
  service.on('GET /app/mind-access/links', () => ({
    shopXhsUrl: 'https://example.com/user/profile/shop01',
    shopTaobaoUrl: 'example.com/shop',
    socialXhsUrl: 'https://example.com/user/profile/news01',
    socialDouyinUrl: 'https://example.com/videos',
  }))
}
