import { once } from 'node:events'
import { request } from 'node:http'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import type { MurmurPost } from '../src/api/modules/murmur'
import type { StoryPlayState } from '../src/api/modules/story-reader'
import { LocalService } from '.'
import { pageOf } from './paging'
import { pinsOf } from './routes/pin'
import { Service } from './service'

const service = new LocalService()
beforeAll(() => service.listen())
afterAll(() => service.close())

const upgrade = {
  Connection: 'Upgrade',
  Upgrade: 'websocket',
  'Sec-WebSocket-Version': '13',
  'Sec-WebSocket-Key': 'AAAAAAAAAAAAAAAAAAAAAA==',
}

/** Unlike `fetch`, this can send any path and header. */
const statusOf = (path: string, headers: Record<string, string> = {}) =>
  new Promise(resolve =>
    request({ host: '127.0.0.1', port: service.port, path, headers, agent: false })
      .on('response', response => resolve(response.resume().statusCode))
      .on('upgrade', (response, socket) => resolve(socket.destroy() && response.statusCode))
      .on('error', () => resolve('closed'))
      .end(),
  )

test.each([
  [{}, true],
  [{ Host: '[::1]:4173', Origin: 'http://localhost:5173' }, true],
  [{ Host: 'rebound.test' }, false],
  [{ Origin: 'https://localhost.evil.test' }, false],
  [{ Origin: 'null' }, false],
])('a request or socket with %j is admitted: %s', async (headers, admitted) => {
  expect(await statusOf('/chat/user/pub-config', headers)).toBe(admitted ? 200 : 403)
  expect(await statusOf('/chat/app/chat/ws', { ...upgrade, ...headers })).toBe(admitted ? 101 : 'closed')
})

test('an uploaded file cannot run scripts in the origin of the app', async () => {
  const path = await service.keepUpload(
    new File(['<svg onload="steal()"/>'], 'a.svg', { type: 'image/svg+xml' }),
  )
  const { headers } = await fetch(`http://127.0.0.1:${service.port}/chat/oss/image?objectPath=${path}`)
  expect(Object.fromEntries(headers)).toMatchObject({
    'content-type': 'image/svg+xml',
    'content-security-policy': 'sandbox',
    'x-content-type-options': 'nosniff',
  })
})

test.each([
  ['bytes=0-', 'sound', 'bytes 0-4/5'],
  ['bytes=1-2', 'ou', 'bytes 1-2/5'],
])('a player that asks for %s gets that part of a sound', async (range, part, contentRange) => {
  const path = await service.keepUpload(new File(['sound'], 'a.mp3', { type: 'audio/mpeg' }))
  const url = `http://127.0.0.1:${service.port}/chat/oss/image?objectPath=${path}`
  const response = await fetch(url, { headers: { range } })
  expect([response.status, await response.text()]).toEqual([206, part])
  expect(Object.fromEntries(response.headers)).toMatchObject({
    'content-type': 'audio/mpeg',
    'content-range': contentRange,
    'content-security-policy': 'sandbox',
  })
})

test("the app's own files do not vary by the origin, or the browser would load some of them twice", async () => {
  const { headers } = await fetch(`http://127.0.0.1:${service.port}/`)
  expect(headers.get('vary')).toBeNull()
})

test('a malformed upgrade ends only its own connection', async () => {
  expect(await statusOf('//', upgrade)).toBe('closed')
  expect(await statusOf('/chat/user/pub-config')).toBe(200)
})

test.each([
  ['no JSON', '{'],
  ['invalid UTF-8', Buffer.from([0xff])],
  ['a text message without text', '{"type":"listen","state":"detect"}'],
])('%s ends only its own socket', async (_, data) => {
  const token = service.state.signIn(service.user)
  const socket = new WebSocket(`ws://127.0.0.1:${service.port}/chat/app/chat/ws?agentId=2001&token=${token}`)
  await once(socket, 'open')
  socket.send(data, { binary: false })
  expect((await once(socket, 'close'))[0]).toBe(1007)
})

test.each([
  ['zh_TW', true],
  ['ru_RU', false],
])('dolls and stories answer the language %s in Chinese: %s', async (locale, isChinese) => {
  const headers = {
    'content-type': 'application/json',
    'x-locale': locale,
    authorization: `Bearer ${service.state.signIn(service.user)}`,
  }
  async function ask<Data>(method: string, path: string, body?: object) {
    const url = `http://127.0.0.1:${service.port}/chat/app/${path}`
    const reply = await fetch(url, { method, headers, body: body && JSON.stringify(body) })
    return ((await reply.json()) as { data: Data }).data
  }
  const { list } = await ask<{ list: MurmurPost[] }>('GET', 'murmur/feed?page=1&limit=50')
  const { playId } = await ask<StoryPlayState>('POST', 'story/reader/trial/5003') // written in English
  const { messages } = await ask<StoryPlayState>('POST', 'story/reader/advance', { playId })
  for (const { content } of [...list, messages!.at(-1)!])
    expect(/\p{sc=Han}/u.test(content!), content!).toBe(isChinese)
})

test('a literal path wins over a parameter that was registered before it', async () => {
  const other = new Service()
  other.onPublic('GET /agent/{agentId}', () => null)
  other.onPublic('GET /agent/list', () => [])
  await other.listen()
  for (const path of ['list', '7']) await fetch(`http://127.0.0.1:${other.port}/chat/agent/${path}`)
  await other.close()
  expect(other.log.map(({ route }) => route)).toEqual(['GET /agent/list', 'GET /agent/{agentId}'])
})

// Checked by the compiler: if the catalogue's types decayed to `any`, these errors would disappear.
test('a handler that differs from its call does not compile', () => {
  const other = new LocalService()
  // @ts-expect-error no such route
  other.on('GET /app/pins', () => [])
  // @ts-expect-error the reply is a list of strings
  other.on('GET /app/pin/list', () => [1])
  // @ts-expect-error no such field in the body
  other.on('PUT /app/pin', ({ body }) => void body.id)
  // @ts-expect-error the file's field is "file"
  other.on('POST /agent/image', ({ body }) => body.image.name)
})

test('a user slice is separate for each user and each service', () => {
  pinsOf(service).home_agent = ['7']
  expect(pinsOf(service).home_agent).toEqual(['7'])
  expect(pinsOf({ state: service.state, user: service.state.users[1] }).home_agent).toEqual([])
  expect(pinsOf(new LocalService()).home_agent).toEqual(['2001'])
})

test.each([
  [{ page: '2', limit: '2' }, 'cd'],
  [{ page: '3', limit: '2' }, 'e'],
  [{ page: '4', limit: '2' }, ''],
  [{ page: '0', limit: 'x' }, 'abcde'],
])('the page %j of "abcde" is "%s"', (query, letters) => {
  expect(pageOf([...'abcde'], query)).toEqual({ total: 5, list: [...letters] })
})
