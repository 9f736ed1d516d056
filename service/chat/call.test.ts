import { once } from 'node:events'
import { afterEach, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { Service } from '../service'
import { allowanceOf } from './allowance'
import { speak } from './voice'

let service: Service
afterEach(() => service.close())

async function call() {
  service = await new Service().listen()
  const user = service.state.users[0]
  const Authorization = `Bearer ${service.state.signIn(user)}`
  const prepare = async () => {
    const url = `http://localhost:${service.port}/chat/app/chat/call/prepare?agentId=2001`
    return (await fetch(url, { method: 'POST', headers: { Authorization } })).json()
  }
  const { data } = await prepare()
  const url = `${data.wsUrl}?ticket=${data.ticket}`
  const line = new WebSocket(url)
  await once(line, 'open')
  return { user, prepare, url, line }
}

test('who speaks and then is silent is heard and answered in sound', async () => {
  const { line } = await call()
  const came: any[] = []
  line.on('message', (data: Buffer, isBinary) => came.push(isBinary ? data : JSON.parse(data.toString())))
  const until = async (found: () => unknown) => {
    while (!found()) await once(line, 'message')
  }
  const send = (samples: Float32Array) => {
    const bytes = Buffer.from(Int16Array.from(samples, sample => sample * 32767).buffer)
    for (let at = 0; at < bytes.length; at += 1920) line.send(bytes.subarray(at, at + 1920))
  }
  send(new Float32Array(16_000))
  await until(() => came.some(Buffer.isBuffer)) // the doll picks up
  expect(came.some(({ type }) => type === 'stt')).toBe(false)

  send(speak('我到家了，今天好累', 170))
  send(new Float32Array(16_000))
  await until(() => came.some(({ type }) => type === 'stt'))
  came.splice(0, came.findIndex(({ type }) => type === 'stt') + 1)
  await until(() => came.some(Buffer.isBuffer))
  const [first, second, sound] = came // more may have come at once
  expect([first.state, second.state, sound.length]).toEqual(['start', 'sentence_start', 1920])
})

test('a ticket opens one line only, and the used up day ends the call and the next one', async () => {
  const { user, prepare, url, line } = await call()
  const [code] = await once(new WebSocket(url), 'close')
  expect(code).toBe(1008)
  allowanceOf(user).callSeconds = 1
  const [, reason] = await once(line, 'close')
  expect(String(reason)).toBe('CALL_LIMIT')
  expect((await prepare()).msg).toContain('用完')
})
