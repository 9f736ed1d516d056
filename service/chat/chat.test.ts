import { once } from 'node:events'
import { afterEach, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { LocalService } from '..'
import { findAgent } from '../agents'
import type { SocketMessage } from '../server/sockets'
import { allowanceOf } from './allowance'
import { drop, greeting, risk, say, start, stop, type Step } from './chat'
import { clearHistory } from './history'

let service: LocalService
afterEach(() => service.close())

/** Connects to a doll, which greets with these steps. In `received`, audio is a message of type "♪". */
async function callDoll(agentId = '2001', query = '', ...hello: Step[]) {
  service = await new LocalService().listen()
  if (hello.length) service.chat.next('hello', ...hello)
  const user = service.user
  const token = service.state.signIn(user)
  const origin = `localhost:${service.port}/chat`
  const socket = new WebSocket(`ws://${origin}/app/chat/ws?agentId=${agentId}&token=${token}${query}`)
  const received: SocketMessage[] = []
  const until = async (done: (message: SocketMessage) => boolean) => {
    while (!received.some(done)) await once(socket, 'message')
  }
  socket.on('message', (data, isBinary) =>
    received.push(isBinary ? { type: '♪' } : JSON.parse(data.toString())),
  )
  const closed = once(socket, 'close').then(([code, reason]) => `${code} ${reason}`.trim())
  await once(socket, 'open')
  socket.send(JSON.stringify({ type: 'hello' }))
  const tell = (text: string) =>
    socket.send(JSON.stringify({ type: 'listen', state: 'detect', source: 'text', text }))
  const get = async (path: string, method = 'GET', locale = 'zh_CN') => {
    const reply = await fetch(`http://${origin}${path}`, {
      method,
      headers: { Authorization: `Bearer ${token}`, 'x-locale': locale },
    })
    return reply.headers.get('content-type') === 'audio/mpeg'
      ? reply.arrayBuffer()
      : (await reply.json()).data
  }
  const abort = () => socket.send(JSON.stringify({ type: 'abort' }))
  return { user, received, until, closed, tell, abort, get }
}
const isStop = (message: SocketMessage) => message.state === 'stop'
const isHello = (message: SocketMessage) => message.type === 'hello'

test('a doll answers in sentences with sound, and the history returns both', async () => {
  const { received, until, tell, get } = await callDoll()
  await until(isHello)
  tell('晚安')
  await until(isStop)
  const [hello, , ...reply] = received
  expect(reply.map(message => message.state ?? message.type)).toEqual([
    'start',
    'sentence_start',
    '♪',
    'sentence_end',
    'sentence_start',
    '♪',
    'sentence_end',
    'stop',
  ])

  const { list } = await get('/agent/2001/sessions?page=1&limit=100')
  expect(list[0].sessionId).toBe(hello.session_id)
  const rows = await get(`/agent/2001/chat-history/${hello.session_id}`)
  expect(rows.map((row: { content: string }) => row.content)).toEqual(['晚安', reply[1].text, reply[4].text])
  const token = await get(`/agent/audio/${rows[1].audioId}`, 'POST')
  expect((await get(`/agent/play/${token}`)).byteLength).toBeGreaterThan(4000)
})

test('an emoji is answered in the language that the app has by now', async () => {
  const { received, until, tell, get } = await callDoll('2001', '&replyMode=text')
  await until(isHello)
  await get('/agent/list', 'GET', 'ru_RU')
  tell('👍')
  await until(isStop)
  expect(received.find(({ type }) => type === 'llm')!.text).toMatch(/[а-я]/)
})

test('a withdrawn reply is not kept, and a scripted one replaces the default one', async () => {
  const { received, until, tell, get } = await callDoll('2001', '&replyMode=text')
  await until(isHello)
  service.chat.next('text', start, ...say('呃'), risk('regenerated'), start, ...say('好呀'), stop)
  tell('去散步吗')
  await until(isStop)
  expect(received).not.toContainEqual({ type: '♪' })
  const rows = await get(`/agent/2001/chat-history/${received[0].session_id}`)
  expect(rows.map((row: { content: string }) => row.content)).toEqual(['去散步吗', '好呀'])
})

test('a cleared history does not come back when the conversation goes on', async () => {
  const { received, until, tell, get } = await callDoll('2001', '&replyMode=text')
  await until(isHello)
  for (const text of ['早安', '晚安']) {
    clearHistory(service, findAgent(service, '2001')!)
    received.length = 0
    service.chat.next('text', start, ...say('好呀'), stop)
    tell(text)
    await until(isStop)
  }
  const { list } = await get('/agent/2001/sessions?page=1&limit=100')
  expect(list).toHaveLength(1)
  const rows = await get(`/agent/2001/chat-history/${list[0].sessionId}`)
  expect(rows.map((row: { content: string }) => row.content)).toEqual(['晚安', '好呀'])
})

test('a reply that is interrupted ends there', async () => {
  const { received, until, tell, abort } = await callDoll()
  await until(isHello)
  service.chat.next('text', start, ...say('从前'), new Promise(() => {}), ...say('有一座图书馆'), stop)
  tell('讲个故事')
  await until(message => message.state === 'sentence_end')
  abort()
  await until(isStop)
  expect(received.filter(message => message.text).map(message => message.text)).toEqual(['从前'])
})

test('a greeting can be held, and a connection can be cut', async () => {
  let release = () => {}
  const held = new Promise<void>(resolve => (release = resolve))
  const { received, until, closed } = await callDoll('2001', '', held, greeting)
  await expect.poll(() => service.chat.received).toEqual([{ type: 'hello' }])
  expect(received).toEqual([])
  release()
  await until(isHello)
  void service.chat.play(drop)
  expect(await closed).toBe('1006')
})

test.each([
  ['TILE_REQUIRED', 0, 50, ''],
  ['TILE_EMPTY', 1, 0, ''],
  ['QUOTA_LIMIT', 0, 50, '&trial=1'],
])('closes with %s when the daily quota is used up', async (reason, tileConsumeEnabled, tiles, query) => {
  const { until, closed, tell } = await callDoll('2001', query)
  findAgent(service, '2001')!.tileConsumeEnabled = tileConsumeEnabled
  Object.assign(allowanceOf(service), { used: 6000, tiles })
  await until(isHello)
  tell('再聊一句')
  expect(await closed).toBe(`1008 ${reason}`)
})

test.each([
  ['free without tile spending', 0, '', false],
  ['paid with tile spending', 1, '', true],
  ['free in a trial', 1, '&trial=1', false],
])('the answer to the last free message is %s', async (_, tileConsumeEnabled, query, costs) => {
  const { until, tell } = await callDoll('2001', `&replyMode=text${query}`)
  findAgent(service, '2001')!.tileConsumeEnabled = tileConsumeEnabled
  const allowance = allowanceOf(service)
  allowance.used = allowance.limit - 1
  await until(isHello)
  tell('再聊一句')
  await until(isStop)
  expect(allowance.tilesUsed > 0).toBe(costs)
})

test('a message that the doll left becomes one row, apart from the latest answer', async () => {
  const { until, tell, get } = await callDoll('2002', '&replyMode=text')
  await until(isHello)
  tell('我到家了')
  await until(isStop)
  await Promise.all([1, 2].map(() => get('/agent/2002/proactive/read', 'POST')))
  const { list } = await get('/agent/2002/sessions?page=1&limit=100')
  const rows = await get(`/agent/2002/chat-history/${list[0].sessionId}`)
  expect(rows).toMatchObject([{ chatType: 2, content: '巷口的路灯坏了一盏，我替你照着，早点回来。' }])
})

test("a trial with a stranger's doll counts down and ends", async () => {
  const { user, received, until, closed, tell, get } = await callDoll('3003', '&trial=1')
  await until(message => message.type === 'trial')
  expect(received.at(-1)).toEqual({ type: 'trial', limit: 30, remaining: 30 })
  service.chat.trials.set(`${user.id}:3003`, 1)
  tell('你好')
  expect(await closed).toBe('1008 TRIAL_LIMIT')
  expect(received.at(-1)!.remaining).toBe(0)
  expect(await get('/agent/3003/sessions')).toBeNull()
})

test("another user's doll is refused outside a trial", async () => {
  const { closed } = await callDoll('3003')
  expect(await closed).toBe('1008 这只娃已经不在了')
})
