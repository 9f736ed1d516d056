import { beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { readStorage } from '@/platform/storage'
import { onAppEvent } from '@/shell/events'
import { withLoading } from '@/shell/loading'
import { routeTable, type Route, type RouteRecord } from '@/shell/routes'
import { localeStore } from '@/store/locale'
import { userStore } from '@/store/user'
import { api } from '.'
import { FakeUpload } from './fake-upload'
import { failureText, isEndpointMissing, isOutcomeUnknown, isRefusal } from './errors'
import { apiRequest, timeZoneHeaders } from './http'
import { readForChange, requireLogin } from './login'

interface FakePage {
  route: Route
  record: RouteRecord
  hooks: { unload: (() => void)[] }
}
const shell = vi.hoisted(() => ({
  pages: [] as FakePage[],
  /** Titles of the questions that were asked, and the answer to them. */
  asked: [] as unknown[],
  accepts: true,
}))
const fakePage = (route: Route) => ({ route, record: routeTable[route], hooks: { unload: [] } })
const closeTopPage = () => shell.pages.pop()!.hooks.unload.forEach(run => run())
vi.mock('@/shell/pages', () => ({
  pageStack: {
    findLast: (test: (page: FakePage) => boolean) => shell.pages.findLast(test),
    some: (test: (page: FakePage) => boolean) => shell.pages.some(test),
  },
  topPage: () => shell.pages.at(-1),
  openPage: async (route: Route) => void shell.pages.push(fakePage(route)),
  restartAt: async (route: Route) => void (shell.pages = [fakePage(route)]),
  confirmClosingAll: async () => true,
  appBackHandlers: [],
  addHook: (list: unknown[], run: unknown) => (list.push(run), () => {}),
}))
vi.mock('@/shell/dialogs', () => ({
  openConfirm: {},
  askConfirm: async ({ title }: { title: string }) => shell.asked.push(title) && shell.accepts,
}))
vi.mock('@/config', () => ({ apiBaseUrl: 'https://service.test/chat', clientAppVersion: '2.2.7' }))

interface Sent {
  /** "GET /agent/5" */
  request: string
  headers: Record<string, string>
  body: unknown
}
let sent: Sent[]
/** The response to every request. */
let response: { status?: number; body: unknown }

vi.stubGlobal('XMLHttpRequest', FakeUpload)
vi.stubGlobal('fetch', async (url: string, { method, headers, body }: RequestInit) => {
  const parts =
    body instanceof FormData
      ? [...body].map(([key, part]) => [key, part instanceof File ? part.name : part])
      : undefined
  sent.push({
    request: `${method} ${url.replace('https://service.test/chat', '')}`,
    headers: headers as Record<string, string>,
    body: parts ? Object.fromEntries(parts) : body && JSON.parse(body as string),
  })
  const { status, body: reply } = response
  return new Response(typeof reply === 'string' ? reply : JSON.stringify(reply), { status })
})

vi.stubGlobal('document', { documentElement: {} })
vi.spyOn(console, 'warn').mockImplementation(() => {}) // error replies are logged
beforeAll(() => localeStore.changeLocale('zh-TW'))
beforeEach(() => {
  sent = []
  response = { body: { code: 0, data: {} } }
  Object.assign(shell, { pages: [fakePage('pages/home/index/index')], asked: [], accepts: true })
  userStore.setToken('secret')
})

test('every request carries the token, the locale and the app version', async () => {
  await apiRequest('POST', '/user/time-zone')
  expect(sent[0]).toMatchObject({
    body: {},
    headers: {
      Authorization: 'Bearer secret',
      'Content-Type': 'application/json',
      'x-locale': 'zh_TW',
      'x-app-version': '2.2.7',
      'x-app-capability': 'story-cards,group-chat-media',
    },
  })
  await apiRequest('GET', '/agent/list', undefined, { noAuth: true })
  expect(sent[1].headers).not.toHaveProperty('Authorization')
  expect(sent[1].headers).not.toHaveProperty('Content-Type')
})

test('a verification code is asked for with the login, unless that has expired', async () => {
  const request = { type: 'phone', phone: '+8613800138000', captchaData: {} as never }
  await api.user.captchaSmsSend(request)
  userStore.expire('secret')
  await api.user.captchaSmsSend(request)
  expect(sent.map(({ headers }) => headers.Authorization)).toEqual(['Bearer secret', undefined])
})

test.each([
  ['plain', 'plain'],
  ['{"accessToken":"a","token":"t"}', 'a'],
  ['{"token":"t"}', 't'],
  ['{"other":1}', '{"other":1}'],
  ['123', '123'],
])('the stored token %s is sent as %s', async (stored, token) => {
  userStore.setToken(stored)
  await api.agent.getAgentList()
  expect(sent[0].headers.Authorization).toBe(`Bearer ${token}`)
})

test.each([
  [-345, '345'],
  [210, '-210'],
  [0, '0'],
  [900, undefined],
])('a clock %d minutes behind is %s minutes east', (behind, east) => {
  const offset = vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(behind)
  onTestFinished(() => offset.mockRestore())
  expect(timeZoneHeaders()['x-time-zone-offset']).toBe(east)
})

test.each([
  [200, 'plain text', 'fallback'],
  [200, '', 'fallback'],
  [200, '{"code":0,"da', 'fallback'],
  [200, { code: '0' }, 'fallback'],
  [200, { code: null }, 'fallback'],
  [200, { code: 55002, msg: '瓦片余额不足' }, '瓦片余额不足'],
  [500, { msg: '服务忙' }, '服务忙'],
  [502, '<html>', 'fallback'],
])('status %d with %j ends as "%s"', async (status, body, end) => {
  response = { status, body }
  // The second is a list that is requested by POST.
  for (const load of [() => apiRequest('GET', '/x'), () => api.createVud.getComponentsHomeList()])
    expect(await load().catch(error => failureText(error, 'fallback'))).toBe(end)
})

test.each([
  [200, { code: 55002, msg: '瓦片余额不足' }, 'refused'],
  [500, { code: 500, msg: '服务忙' }, 'refused'],
  [504, { status: 504, error: 'Gateway Timeout' }, 'unknown'],
  [502, '<html>', 'unknown'],
  [200, '', 'unknown'],
  [413, '<html>', 'failed'],
])('a write with status %d and %j has %s', async (status, body, outcome) => {
  response = { status, body }
  for (const write of [() => apiRequest('POST', '/x'), () => api.agent.importChatHistory(5, new Blob())]) {
    const error: unknown = await write().catch((cause: unknown) => cause)
    expect(isRefusal(error) ? 'refused' : isOutcomeUnknown(error) ? 'unknown' : 'failed').toBe(outcome)
  }
})

const matchCode = { code: 'K7', data: 1 }
test.each([
  [{ code: 0, data: 1 }, 1],
  [{ code: 'success' }, undefined],
  [{ code: 0, msg: 'success' }, undefined],
  [{ code: 0, data: { code: 0, data: 1 } }, 1],
  [{ code: 0, data: matchCode }, matchCode],
  [{ url: 'x' }, { url: 'x' }],
  [
    { code: 0, url: 'x' },
    { code: 0, url: 'x' },
  ],
  [['a'], ['a']],
])('the data of %j is %j', async (body, data) => {
  response = { body }
  expect((await apiRequest('GET', '/x')).data).toEqual(data)
})

test.each([
  [['a'], ['a'], undefined],
  [{ list: ['a'], total: '5' }, ['a'], 5],
  [{ list: null, records: ['a', null] }, ['a'], undefined],
  [null, [], undefined],
  ['a', [], undefined],
  [{ list: 'a', total: {} }, [], 0],
])('the list in %j is %j of %s', async (data, list, total) => {
  response = { body: { code: 0, data } }
  expect((await api.agent.getAgentList()).data).toEqual(list)
  expect((await api.message.getList()).data).toMatchObject({ list, total })
})

test('no response is an error with status 0', async () => {
  response = { status: 42, body: '' } // an invalid status makes fetch itself fail
  await expect(apiRequest('GET', '/x')).rejects.toMatchObject({ status: 0 })
})

const file = new File(['x'], 'a.png', { type: 'image/png' })
const expired = { code: 401, msg: '登录已过期' }
/** Refuses every token but "next". */
const refuseOldToken = () =>
  vi.mocked(fetch).mockImplementation(async (url, init) => {
    const { Authorization } = init!.headers as Record<string, string>
    sent.push({ request: `${init!.method} ${url}`, headers: { Authorization }, body: undefined })
    return Response.json(Authorization === 'Bearer next' ? { code: 0, data: 'saved' } : expired)
  })

describe('when the token is refused', () => {
  beforeEach(() => {
    vi.spyOn(globalThis, 'fetch')
    refuseOldToken()
    onTestFinished(() => void vi.restoreAllMocks())
  })
  const save = () => apiRequest('POST', '/x')
  const read = () => apiRequest('GET', '/x')
  const loginPageOpens = () => vi.waitUntil(() => shell.pages.length === 2)

  test('all requests wait for one login, and are sent again', async () => {
    const results = Promise.all([save(), api.wa.uploadTaskImage(file), readForChange(read)])
    await loginPageOpens()
    expect(shell.asked).toHaveLength(1)
    userStore.setToken('next')
    closeTopPage()
    expect(await results).toMatchObject([{ data: 'saved' }, 'saved', { data: 'saved' }])
  })

  test('a declined login fails the request, and the next one offers it again', async () => {
    shell.accepts = false
    for (const [index, change] of [save, () => readForChange(read)].entries()) {
      await expect(change()).rejects.toMatchObject({ code: 401, isSettled: true })
      expect(shell.asked).toHaveLength(index + 1)
    }
    expect(userStore.isLoggedIn()).toBe(true)
  })

  test('a page that needs a login opens the login page once, without a question', async () => {
    shell.pages = [fakePage('pages/relation/index')]
    const result = read()
    await loginPageOpens()
    expect(shell.asked).toEqual([])
    closeTopPage()
    await expect(result).rejects.toThrow()
    await expect(read()).rejects.toThrow()
    expect(shell.pages).toHaveLength(1)
  })

  test('neither a read nor what nobody taps for asks for it, except under a mask', async () => {
    for (const request of [read, api.user.reportTimeZone]) {
      await expect(request()).rejects.toMatchObject({ isSettled: false })
      expect(shell.asked).toEqual([])
    }
    shell.accepts = false
    await expect(withLoading('', read())).rejects.toMatchObject({ isSettled: true })
    expect(shell.asked).toHaveLength(1)
  })

  test('nothing is sent again, or answered, for the next user', async () => {
    const refused = save()
    await loginPageOpens()
    const mayAct = requireLogin()
    userStore.clearAuth()
    userStore.setToken('next')
    const late = save()
    userStore.clearAuth()
    userStore.setToken('third')
    closeTopPage()
    await expect(refused).rejects.toMatchObject({ isSettled: true })
    await expect(late).rejects.toMatchObject({ isSettled: true })
    expect(await mayAct).toBe(false)
    expect(sent).toHaveLength(2)
  })

  test.each([
    ['pages/home/index/index', 'public', 0],
    ['pages/relation/index', undefined, 1],
  ])('on %s a read is repeated as a visitor’s: %j', async (route, data, loginPages) => {
    shell.pages = [fakePage(route as Route)]
    vi.mocked(fetch).mockImplementation(async (_, init) =>
      Response.json('Authorization' in init!.headers! ? expired : { code: 0, data: 'public' }),
    )
    const result = apiRequest('GET', '/x').catch(() => ({ data: undefined }))
    if (loginPages) await loginPageOpens().then(closeTopPage)
    expect((await result).data).toBe(data)
  })
})

test.each([
  ['goes on after the login', [], true],
  ['ends when the user signs in from another page', [fakePage('pages/help/index')], false],
])('a guarded action %s', async (_, opened, mayAct) => {
  userStore.clearAuth()
  const result = requireLogin()
  await vi.waitUntil(() => shell.pages.length === 2)
  shell.pages.splice(1, 0, ...opened)
  userStore.setToken('next')
  closeTopPage()
  expect(await result).toBe(mayAct)
})

test('logout listeners can still use the token; the locale and hasLoggedInBefore are kept', async () => {
  const stop = onAppEvent('user-logout', () => void api.push.unregisterDevice('phone/1'))
  await userStore.logout()
  stop()
  expect(sent).toMatchObject([
    { request: 'DELETE /user/devices/phone%2F1', headers: { Authorization: 'Bearer secret' } },
  ])
  expect(['token', 'hasLoggedInBefore', 'locale'].map(key => readStorage(key))).toEqual([
    undefined,
    true,
    'zh-TW',
  ])
  expect(shell.pages).toMatchObject([{ route: 'pages/auth/login/index' }])
})

test.each([
  ['../../user/canal', '..%2F..%2Fuser%2Fcanal'],
  ['5?x=1#y', '5%3Fx%3D1%23y'],
  ['%2e%2e', '%252e%252e'],
  ['..\\..', '..%5C..'],
  ['\ud83d', '%EF%BF%BD'],
  [7, '7'],
])('the id %s stays one segment', async (id, segment) => {
  await api.varIvazu.createVud(id, {})
  await api.growth.badge(id)
  expect(sent.map(({ request }) => request)).toEqual([
    `POST /agent/word/copy/${segment}`,
    `GET /growth/badge?agentId=${segment}`,
  ])
})

test.each(['', '.', '..', undefined as unknown as string])(
  'the id "%s" is refused before anything is sent',
  async id => {
    await expect(api.agent.deleteAgent(id)).rejects.toThrow()
    await expect(api.agent.previewChatHistory(id, new Blob())).rejects.toThrow()
    expect(sent).toEqual([])
  },
)

const form = { phone: '1', code: '2', password: '3', type: 'phone', confirm: '3' }
const turn = { agentId: 5, sessionId: 's' }

// The calls that do more than put their record into the query or the body.
test.each<[request: string, call: () => Promise<unknown>, body?: unknown]>([
  [
    'PUT /user/retrieve-password',
    () => api.user.retrievePassword(form),
    { phone: '1', code: '2', password: '3', type: 'phone' },
  ],
  ['GET /agent/5/welcome?lang=zh-TW', () => api.agent.generateWelcomeWord(5)],
  ['PUT /agent/5/tile-consume', () => api.agent.updateTileConsume(5, true), { enabled: 1 }],
  ['GET /agent/eye-presets', () => api.agent.getEyePresets('')],
  [
    'POST /agent/5/chat-history/import?titles=A&titles=B%20C',
    () => api.agent.importChatHistory(5, file, ['A', 'B C']),
    { file: 'a.png' },
  ],
  ['POST /agent/5/chat-history/import', () => api.agent.importChatHistory(5, file), { file: 'a.png' }],
  ['GET /models/names?modelType=TTS', () => api.model.getModelNames('TTS', '')],
  ['GET /oss/image?objectPath=a%2Fb%20c.png', () => api.soundReproduction.getImgLink('a/b c.png')],
  ['DELETE /bjd/drafts', () => api.createVud.deleteDraft([7]), [7]],
  ['POST /app/chat/call/prepare?agentId=5', () => api.appChat.prepareCall(5), {}],
  ['POST /app/chat/suggestions', () => api.appChat.suggestions(turn), { ...turn, count: 3, trial: false }],
  [
    'POST /app/chat/vision',
    () => api.appChat.vision(file, { agentId: 5, question: '' }),
    { agentId: '5', question: '', image: 'a.png' },
  ],
  [
    'POST /app/chat/audio',
    () => api.appChat.audio(file, { ...turn, format: 'mp3', replyMode: 'voice' }),
    { agentId: '5', sessionId: 's', format: 'mp3', audio: 'a.png' },
  ],
  [
    'POST /app/group-chat/sessions/s/auto',
    () => api.groupChat.autoReply('s', { replyFormat: 'mp3', replyMode: '' }),
    { replyFormat: 'mp3' },
  ],
  ['PUT /vault/items/5/status', () => api.vault.changeStatus(5, 'ship'), { status: 'ship', etaDate: '' }],
  [
    'POST /vault/form/transcribe',
    () => api.vault.transcribeFormAudio(new Blob([], { type: 'audio/mpeg' })),
    { format: 'mp3', audio: 'audio.mp3' },
  ],
  ['POST /vault/upload', () => api.vault.uploadImage(file, 0), { itemId: '0', file: 'a.png' }],
  ['GET /wacal/month?ym=2026-03', () => api.wacal.month('2026-03', '全部')],
  ['GET /wacal/month', () => api.wacal.month()],
  [
    'PUT /app/pin',
    () => api.pin.set({ bizType: 'home_agent', bizId: 5 }),
    { bizType: 'home_agent', bizId: '5', pinned: false },
  ],
  [
    'POST /app/foster/share',
    () => api.foster.createShare({ agentId: 5, includeChat: false, chatMessageIds: [12, ''] }),
    { agentId: 5, includeIntro: true, includeChat: false, chatMessageIds: ['12'] },
  ],
  ['POST /app/story/reader/start?storyId=3&agentId=5', () => api.story.start(3, 5, { hero: 5 }), { hero: 5 }],
  ['GET /app/story/reader/settle/view/3?chapterIndex=0', () => api.story.settlementView(3, 0)],
  ['POST /app/story/reader/message/3/speak?perCharacter=true', () => api.story.speakMessage(3, true), {}],
  ['POST /app/story/upload-cover', () => api.story.uploadAsset(file), { usage: 'asset', file: 'a.png' }],
])('%s', async (request, call, body) => {
  await call()
  expect(sent).toMatchObject([{ request }])
  expect(sent[0].body).toEqual(body)
})

test('calls that unwrap the envelope', async () => {
  response.body = {
    code: 0,
    authorized: true,
    pop: 'p',
    data: { text: 'hi', bleEnabled: 1, shopXhsUrl: 'x', other: 1 },
  }
  expect(await api.story.detail(5)).toMatchObject({ text: 'hi' })
  expect(await api.vault.transcribeFormAudio(file)).toBe('hi')
  expect(await api.deviceProvisioning.getProvisioningConfig()).toEqual({ bleEnabled: true })
  expect(await api.device.getMindAccessLinks()).toMatchObject({ shopXhsUrl: 'x', socialXhsUrl: '' })
  const doll = { clientId: 'c', macAddress: 'm' }
  expect(await api.deviceProvisioning.authorizeDevice(doll)).toMatchObject({ pop: 'p' })
  response.body = { code: 0, msg: 'success', authorized: false, error: 'NOT_YOURS' }
  const refused = await api.deviceProvisioning.authorizeDevice(doll).catch(error => failureText(error, ''))
  expect(refused).toBe('NOT_YOURS')
  response.body = { code: 0, data: null }
  expect(await api.vault.transcribeFormAudio(file)).toBe('')
})

test('only the envelope decides an upload', async () => {
  response = { status: 500, body: { code: '0', data: 'a/b.png' } }
  expect(await api.wa.uploadTaskImage(file)).toBe('a/b.png')
  response = { status: 404, body: '<html>' }
  expect(await api.groupChat.sendImage('s', file).catch(isEndpointMissing)).toBe(true)
})

test('an upload times out only after a minute without progress', async ({ onTestFinished }) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  vi.spyOn(globalThis, 'fetch').mockReturnValueOnce(new Promise(() => {}))
  const failed = vi.fn()
  api.wa.uploadTaskImage(file).catch(failed)
  for (const loaded of [1, 2, 3]) {
    await vi.advanceTimersByTimeAsync(59_000)
    FakeUpload.last.upload.onprogress({ loaded, total: 4 })
  }
  expect(failed).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(failed.mock.calls).toMatchObject([[{ status: 0, message: 'timeout' }]])
})

test.each([
  ...['', null, undefined].map(data => ({ code: 0, msg: 'success', data })),
  '{"code": 0, "da', // the reply broke off
])('a picture upload fails without a path: %j', async body => {
  response.body = body
  const shown = await api.user.uploadImg(file).catch(error => failureText(error, 'upload failed'))
  expect(shown).toBe('upload failed')
})

test('the URL of the conversation socket', () => {
  expect(api.appChat.buildChatWsUrl('a b', { trial: true, replyMode: 'text' })).toBe(
    'wss://service.test/chat/app/chat/ws?agentId=a%20b&token=secret&trial=1&replyMode=text&riskNotice=2',
  )
  userStore.clearAuth()
  expect(api.appChat.buildChatWsUrl(5)).toBe('wss://service.test/chat/app/chat/ws?agentId=5&riskNotice=2')
})
