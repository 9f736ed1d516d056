import { ownAgent } from '../agents'
import { Refusal, type Call, type Service } from '../service'
import { sampleUserId, userSlice } from '../state'

/** The hardware that dolls speak through. */
export const devicesOf = userSlice(user =>
  user.id === sampleUserId
    ? [
        { id: '6001', agentId: '2001', alias: '月见的小夜灯', macAddress: '24:6F:28:AA:10:01' },
        { id: '6002', agentId: '2001', alias: '书桌上的那只', macAddress: '24:6F:28:AA:10:02' },
      ]
    : [],
)

/** The pairing code that every simulated device announces; any other counts as expired. */
const pairingCode = '123456'

/** Checks the pairing code, and returns a function that binds its device to a doll. */
export function findDevice(call: Call, code: string) {
  if (code !== pairingCode) throw new Refusal(10051, '验证码不正确或已过期，请听设备重新播报')
  const devices = devicesOf(call)
  const number = String(devices.length + 1).padStart(2, '0')
  return (agentId: string) =>
    void devices.push({ id: `60${number}`, agentId, alias: '', macAddress: `24:6F:28:AA:10:${number}` })
}

export function device(service: Service) {
  service.on('GET /device/bind/{agentId}', call => {
    const { agentId } = ownAgent(call)
    return devicesOf(call).filter(one => one.agentId === agentId)
  })
}
