import { ownAgent } from '../agents'
import { Refusal, type Service } from '../service'
import type { State } from '../state'

/** What the devices of the stand-in speak; every other code has run out. */
const spokenCode = '123456'

/** Finds the device that speaks this code, and gives what binds it to a doll. */
export function findDevice({ devices }: State, code: string) {
  if (code !== spokenCode) throw new Refusal(10051, '验证码不正确或已过期，请听设备重新播报')
  const number = String(devices.length + 1).padStart(2, '0')
  return (agentId: string) =>
    void devices.push({ id: `60${number}`, agentId, alias: '', macAddress: `24:6F:28:AA:10:${number}` })
}

export function device(service: Service) {
  service.on('GET /device/bind/{agentId}', call => {
    const { agentId } = ownAgent(call)
    return call.state.devices.filter(one => one.agentId === agentId)
  })
}
