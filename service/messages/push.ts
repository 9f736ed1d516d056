import type { WebSocket } from 'ws'
import type { PushSetting } from '../../src/api/modules/push'
import type { PushEvent } from '../../src/platform/push'
import { jsonFor } from '../language'
import type { Call, SocketCall } from '../service'
import { slice, userSlice } from '../state'

export const pushSettingOf = userSlice<PushSetting>(() => ({
  pushEnabled: true,
  followEnabled: true,
  reactionEnabled: true,
  commentEnabled: true,
  murmurEnabled: true,
  vaultEnabled: true,
  wacalEnabled: true,
  noticeEnabled: true,
}))

/** The user that each registered client id belongs to, and the language of the app there. */
export const pushDevicesOf = slice(() => new Map<string, { userId: number; locale: string }>())

const phonesOf = slice(() => ({ sockets: new Map<WebSocket, string>(), waiting: [] as PushEvent[] }))

/** The local phone connects while the app listens for notifications. */
export function connectPhone(call: SocketCall) {
  const { sockets, waiting } = phonesOf(call)
  sockets.set(call.socket, call.query.clientId)
  call.socket.on('close', () => sockets.delete(call.socket))
  for (const event of waiting.splice(0)) call.socket.send(JSON.stringify(event))
}

/** Shows a notification on the user's registered phones. */
export function pushTo(scope: Pick<Call, 'state'>, userId: number, data: object) {
  for (const [socket, clientId] of phonesOf(scope).sockets) {
    const device = pushDevicesOf(scope).get(clientId)
    if (device?.userId === userId) socket.send(jsonFor(device, { type: 'receive', data }))
  }
}

/** For tests: the user taps a notification. If the app is closed, it gets the tap after its next start. */
export function tapNotification(scope: Pick<Call, 'state'>, data: unknown) {
  const { sockets, waiting } = phonesOf(scope)
  const event: PushEvent = { type: 'click', data }
  if (!sockets.size) waiting.push(event)
  for (const socket of sockets.keys()) socket.send(JSON.stringify(event))
}
