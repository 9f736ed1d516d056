import type { Service } from '../service'
import { ownAgent } from './agent'

export function device(service: Service) {
  const devices = [
    { id: '6001', agentId: '2001', alias: '月见的小夜灯', macAddress: '24:6F:28:AA:10:01' },
    { id: '6002', agentId: '2001', alias: '书桌上的那只', macAddress: '24:6F:28:AA:10:02' },
  ]
  service.on('GET /device/bind/{agentId}', call => {
    const { agentId } = ownAgent(call)
    return devices.filter(one => one.agentId === agentId)
  })
}
