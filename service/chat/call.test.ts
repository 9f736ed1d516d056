import { once } from 'node:events'
import { afterEach, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { LocalService } from '..'
import type { SocketMessage } from '../server/sockets'
import { allowanceOf } from './allowance'
import { speak } from './voice'

let service: LocalService
afterEach(() => service.close())

async function call() {
  service = await new LocalService().listen()
  const user = service.user
  const Authorization = `Bearer ${service.state.signIn(user)}`
  const prepare = async () => {
    const url = `http://localhost:${service.port}/chat/app/chat/call/prepare?agentId=2001`
    return (await fetch(url, { method: 'POST', headers: { Authorization } })).json()
  }
  const { data } = await prepare()
  const url = `${data.wsUrl}?ticket=${data.ticket}`
  const socket = new WebSocket(url)
  await once(socket, 'open')
  return { prepare, url, socket }
}

test('speech followed by silence is transcribed and answered with audio', async () => {
  const { socket } = await call()
  const received: SocketMessage[] = []
  socket.on('message', (data: Buffer, isBinary) =>
    received.push(isBinary ? { type: 'audio', length: data.length } : JSON.parse(data.toString())),
  )
  const until = async (found: () => unknown) => {
    while (!found()) await once(socket, 'message')
  }
  const send = (samples: Float32Array) => {
    const bytes = Buffer.from(Int16Array.from(samples, sample => sample * 32767).buffer)
    for (let at = 0; at < bytes.length; at += 1920) socket.send(bytes.subarray(at, at + 1920))
  }
  send(new Float32Array(16_000))
  await until(() => received.some(({ type }) => type === 'audio')) // the doll picks up
  expect(received.some(({ type }) => type === 'stt')).toBe(false)

  send(speak('我到家了，今天好累', 170))
  send(new Float32Array(16_000))
  await until(() => received.some(({ type }) => type === 'stt'))
  received.splice(0, received.findIndex(({ type }) => type === 'stt') + 1)
  await until(() => received.some(({ type }) => type === 'audio'))
  const [first, second, sound] = received // more may have come at once
  expect([first.state, second.state, sound.length]).toEqual(['start', 'sentence_start', 1920])
})

test('a ticket works once, and the daily limit ends the call and refuses the next', async () => {
  const { prepare, url, socket } = await call()
  const [code] = await once(new WebSocket(url), 'close')
  expect(code).toBe(1008)
  allowanceOf(service).callSeconds = 1
  const [, reason] = await once(socket, 'close')
  expect(String(reason)).toBe('CALL_LIMIT')
  expect((await prepare()).msg).toContain('用完')
})
