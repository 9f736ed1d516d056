import type { WebSocket } from 'ws'

/** A JSON message on a socket, in either direction. */
export interface SocketMessage {
  type: string
  state?: string
  text?: string
  [field: string]: unknown
}

/** Listens to a socket. A message that cannot be handled closes the socket instead of ending the process. */
export function onMessage(
  socket: WebSocket,
  listeners: { json(message: SocketMessage): unknown; binary(bytes: Buffer): unknown },
) {
  socket.on('message', async (data: Buffer, isBinary) => {
    try {
      await (isBinary ? listeners.binary(data) : listeners.json(JSON.parse(data.toString())))
    } catch (error) {
      console.error('[service] bad socket message', error)
      socket.close(1007)
    }
  })
}
