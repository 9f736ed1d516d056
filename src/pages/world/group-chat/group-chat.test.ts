// @vitest-environment happy-dom
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { FakeUpload, lost } from '@/api/fake-upload'
import { currentToast, hideToast } from '@/shell/toast'
import { loadTexts } from '@/texts'
import type { GroupMember } from '@/features/group-chat/session'
import { createGroupChat, type GroupChat } from './group-chat'

const players = vi.hoisted(() => [] as { url: string; ended(): void }[])
vi.mock('@/platform/audio-player', () => ({
  AudioPlayer: class {
    ended = () => {}
    constructor(readonly url: string) {}
    on(event: string, listener: () => void) {
      if (event === 'ended') this.ended = listener
      return this
    }
    play = () => players.push(this)
    destroy() {}
  },
}))
vi.mock('@/shell/dialogs', () => ({ askConfirm: async () => true, openConfirm: {} }))
vi.mock('@/utils/app/permissions', () => ({ ensurePermission: async () => true }))
vi.mock('@/platform/recorder', () => ({
  prepareRecording() {},
  Recording: class {
    stop = () => async () => new Blob()
    cancel() {}
  },
}))
vi.mock('@/utils/media/choose-image', () => ({
  chooseImageWithPermission: async () => [new File([], 'a.png')],
}))

const stored = ['a', 'b', 'c'].map((content, index) => ({
  id: index + 1,
  turnId: 't',
  senderType: index + 1,
  content,
}))

let chat: GroupChat
let scope = effectScope()
/** The requests that have no response yet, named by their last path segment. */
let open: { name: string; body: unknown; respond(envelope: object): void }[]

const wait = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
const requests = (name: string) => open.filter(request => request.name === name)
const texts = () =>
  chat.list.messages.map(({ text, pending, type }) => (pending ? '…' : type === 'text' ? text : type))
const row = (text: string) => chat.list.messages.find(message => message.text === text)!

async function respond(name: string, data: object | null, failure = {}) {
  await wait()
  const [request] = requests(name)
  open = open.filter(other => other !== request)
  request.respond({ code: 0, data, ...failure })
  await wait()
}

function write(text: string) {
  chat.composer.draft = text
  void chat.composer.sendText()
}

/** Leaves the room first, if it is open. */
function enter(members: GroupMember[] = []) {
  scope.stop()
  scope = effectScope()
  chat = scope.run(() => createGroupChat({ sessionId: 's', roomId: 'r', roomName: '', members }))!
}

beforeAll(() => loadTexts('zh-CN'))
beforeEach(async () => {
  vi.useFakeTimers()
  vi.spyOn(Math, 'random').mockReturnValue(0.5) // the dolls talk after 17 s
  vi.spyOn(URL, 'createObjectURL').mockReturnValue('blob:a')
  open = []
  players.length = 0
  localStorage.clear()
  vi.stubGlobal('XMLHttpRequest', FakeUpload)
  vi.stubGlobal('fetch', async (url: string, { body }: RequestInit) => {
    const name = url.split('?')[0].split('/').at(-1)!
    const reply = await new Promise<{ status?: number }>(respond => open.push({ name, body, respond }))
    return Response.json(reply, { status: reply.status })
  })
  enter()
  chat.show()
  await respond('messages', { list: stored })
  await respond('usage', {})
})
afterEach(async () => {
  for (const request of open) request.respond({ code: 500 })
  await wait()
  scope.stop()
  hideToast()
  vi.unstubAllGlobals()
})

test.each<[string, () => unknown, () => unknown]>([
  ['the menu', () => (chat.menu.isOpen = true), () => (chat.menu.isOpen = false)],
  ['a selection', () => chat.menu.run('share', row('b')), () => chat.selection.exitSelectionMode()],
  ['a send', () => write('d'), () => respond('text', {})],
  ['an upload', () => chat.composer.pickImage(), () => respond('image', {})],
  [
    'a recall',
    () => {
      chat.menu.run('recall', row('a'))
      void respond('messages', { list: stored })
    },
    () => respond('recall', null),
  ],
  ['a regeneration', () => chat.menu.run('regenerate', row('c')), () => respond('regenerate', null)],
  ['a hidden page', () => chat.hide(), () => chat.show()],
])('%s holds back the dolls’ own talk until it ends', async (_, begin, end) => {
  await wait(16_000)
  void begin()
  await wait(25_000)
  await end()
  await wait(16_900)
  expect(requests('auto')).toHaveLength(0)
  await wait(200)
  expect(requests('auto')).toHaveLength(1)
})

test('replies appear in the order of arrival, without repeats, and their voices play in turn', async () => {
  await wait(17_000)
  write('d')
  await respond('auto', { replies: [{ id: 4, content: 'e', audioUrl: 'e.mp3' }] })
  await respond('text', { replies: [{ content: 'E!' }, { id: 6, content: 'f', audioUrl: 'f.mp3' }] })
  expect(chat.list.messages.map(({ text }) => text)).toEqual([...'abcdef'])
  await wait(220)
  expect([row('e').voice!.unread, row('f').voice!.unread]).toEqual([false, true])
  players[0].ended()
  expect(players.map(({ url }) => url)).toEqual(['e.mp3', 'f.mp3'])

  chat.playback.autoPlay = false
  expect(chat.playback.playing).toBeUndefined()
  write('g')
  await wait()
  expect(requests('text')[0].body).toContain('"replyMode":"text"')
})

test('the room pauses after five minutes in front without a message, and resumes', async () => {
  await wait(100_000)
  write('d')
  await respond('text', {})
  await wait(180_000)
  chat.hide()
  await wait(600_000)
  chat.show()
  expect(chat.idle.timeLeft).toBe('2:00')
  await wait(120_000)
  expect(chat.composer.inputDisabled).toBe(true)
  open = []
  await wait(60_000)
  expect(requests('auto')).toHaveLength(0)
  chat.idle.reset()
  await wait(1000)
  expect([chat.idle.timeLeft, chat.composer.inputDisabled]).toEqual(['4:59', false])
})

test('the pause waits for a running recording', async () => {
  await wait(295_000)
  await chat.composer.talk.start(0)
  await wait(10_000)
  expect(chat.idle.isPaused).toBe(false)
  chat.composer.talk.cancel()
  await wait(1000)
  expect(chat.idle.isPaused).toBe(true)
})

test('the care notice holds a text back until it is confirmed, and follows a recording', async () => {
  write('I want to die')
  await wait()
  expect([chat.composer.careNotice.isOpen, requests('text').length]).toEqual([true, 0])
  chat.composer.careNotice.isOpen = false
  chat.composer.careNotice.confirm()
  await respond('text', {})
  expect(texts().at(-1)).toBe('I want to die')

  vi.setSystemTime(Date.now() + 600_000) // the notice shows at most once in ten minutes
  await chat.composer.talk.start(0)
  await wait(1000)
  void chat.composer.talk.release()
  await respond('audio', { sttText: 'I want to die' })
  expect(chat.composer.careNotice.isOpen).toBe(true)
  chat.composer.draft = 'unfinished'
  chat.composer.careNotice.confirm()
  await wait()
  expect(requests('text')).toHaveLength(0)
})

test.each([
  ['Daily LIMIT reached', 100, { isLocked: true, autoReplies: 0 }],
  ['Rate limit exceeded', 10, { isLocked: false, autoReplies: 1 }],
])('after "%s", with %i of 100 characters used: %j', async (msg, dailyChatCharUsed, outcome) => {
  await wait(17_000)
  await respond('auto', null, { code: 55007, msg })
  expect(chat.composer.inputDisabled).toBe(true)
  await respond('usage', { dailyChatCharUsed, dailyChatCharLimit: 100 })
  await wait(60_000)
  expect({ isLocked: chat.composer.inputDisabled, autoReplies: requests('auto').length }).toEqual(outcome)
})

test.each([
  [{ code: 405 }, '当前版本暂不支持在群聊里发图', false],
  [{ code: undefined, status: 404 }, '当前版本暂不支持在群聊里发图', false],
  [{ code: 55007, msg: '图片已达上限' }, '图片已达上限', true],
  [{ code: 500 }, '发送失败，请重试', false],
])('a picture refused with %j gives its caption back', async (failure, toast, isImageQuotaEmpty) => {
  chat.composer.draft = 'look'
  void chat.composer.pickImage()
  await respond('image', null, failure)
  expect([texts(), chat.composer.draft, currentToast.value?.title]).toEqual([[...'abc'], 'look', toast])
  expect(chat.quota).toMatchObject({ isImageQuotaEmpty, isEmpty: false })
  vi.setSystemTime(Date.now() + 24 * 3_600_000)
  await wait(30_000)
  expect(chat.quota.isImageQuotaEmpty).toBe(false)
})

test.each([
  ['recall', 'canRecall', 'a', ['recall-tip'], () => chat.actions.recallMessage(row('a'))],
  ['regenerate', 'canRegenerate', 'c', ['a', 'b', '…'], () => chat.actions.regenerateMessage(row('c'))],
  ['delete', 'canDelete', 'a', ['b'], () => chat.actions.deleteMessages([row('a'), row('c')])],
] as const)(
  'a refused %s is undone in place, and a missing route ends the offer',
  async (name, offer, text, meanwhile, act) => {
    for (const code of [500, 404]) {
      expect(chat.menu.offersFor(row(text))[offer]).toBe(true)
      void act()
      if (name === 'recall') await respond('messages', { list: stored })
      await wait()
      expect(texts()).toEqual(meanwhile)
      await respond(name, null, { code })
      expect(texts()).toEqual([...'abc'])
    }
    expect(currentToast.value?.title).toContain('当前版本暂不支持')
    expect(chat.menu.offersFor(row(text))[offer]).toBe(false)
  },
)

test.each([
  [
    'more was said on another device',
    { data: { list: [...stored, { id: 4, turnId: 'u', senderType: 1, content: 'd' }] } },
    [...'abcd'],
    '这里的内容后来在别处改过',
  ],
  ['the latest messages are unknown', { code: 500 }, [...'abc'], '撤回失败，请重试'],
])('nothing is recalled when %s', async (_, latest, expected, toast) => {
  chat.menu.run('recall', row('a'))
  await respond('messages', null, latest)
  expect([requests('recall'), texts(), currentToast.value?.title]).toEqual([[], expected, toast])
})

test('a text that does not arrive is marked and sent again, but not if the service has it', async () => {
  write('d')
  await respond('text', null, { code: 500, msg: '服务忙' })
  expect([texts(), currentToast.value?.title]).toEqual([[...'abcd'], '服务忙'])

  void row('d').resend!()
  expect([texts(), row('d').resend]).toEqual([[...'abcd', '…'], undefined])
  await wait()
  requests('text')[0].respond(lost)
  await respond('messages', {
    list: [
      { id: 4, turnId: 'u', senderType: 1, content: 'd' },
      { id: 5, turnId: 'u', senderType: 2, content: 'e' },
    ],
  })
  expect([texts(), row('d').historyIds, row('d').resend]).toEqual([[...'abcde'], [4], undefined])
})

test.each([
  ['a text is answered', 'text', () => write('d'), [...'abcd', '…'], [...'abcde']],
  [
    'a reply is replaced',
    'regenerate',
    () => chat.menu.run('regenerate', row('c')),
    ['a', 'b', '…'],
    [...'abe'],
  ],
])('%s in a room that was left and entered again meanwhile', async (_, name, act, meanwhile, expected) => {
  act()
  await wait()
  enter()
  expect(texts()).toEqual(meanwhile)
  await respond(name, { replies: [{ id: 5, content: 'e' }] })
  expect(texts()).toEqual(expected)
})

test('texts that do not arrive are in the field when the room opens again, even if they fail only then', async () => {
  const refuse = () => respond('text', null, { code: 500 })
  const reopen = async () => {
    enter()
    await respond('messages', { list: [] })
    return chat.composer.draft
  }
  write('d')
  await refuse()
  write('e')
  chat.composer.draft = 'unfinished'
  scope.stop()
  await refuse()
  expect([await reopen(), await reopen()]).toEqual(['d\ne\nunfinished', 'd\ne\nunfinished'])
})

test('a text is in the field when the app has ended before its response, and the service lacks it', async () => {
  write('d')
  const ended = scope
  scope = effectScope()
  enter()
  await respond('messages', { list: [] })
  expect(chat.composer.draft).toBe('d')
  ended.stop()
})

test('a recording that ends while a text is being sent can be sent afterwards', async () => {
  await chat.composer.talk.start(0)
  await wait(1000)
  write('d')
  void chat.composer.talk.release()
  await respond('text', {})
  const recording = chat.list.messages.find(({ type }) => type === 'voice')!
  void recording.resend!()
  await respond('audio', { sttText: 'e' })
  expect([texts(), recording.resend]).toEqual([[...'abcd', 'voice'], undefined])
})

test('a history that fails does not make a room look new, and is loaded again', async () => {
  enter([{ agentId: '1', agentName: '月见', avatar: '' }])
  await respond('messages', null, { code: 500 })
  expect([texts(), chat.history.failed]).toEqual([[], true])
  void chat.history.load()
  await respond('messages', { list: [{ id: 1, senderType: 1, content: 'a' }] })
  expect([texts(), chat.history.failed]).toEqual([['a'], false])
})

test('what was said on another device shows on return, but no near-repeated reply', async () => {
  write('d')
  await respond('text', {
    userMessage: { id: 4 },
    replies: [
      { id: 5, content: 'e' },
      { id: 6, content: 'E!' },
    ],
  })
  chat.hide()
  chat.show()
  const list = [...'abcdeEfg'].map((content, index) => ({ id: index + 1, senderType: 2, content }))
  await respond('messages', { list })
  expect(texts()).toEqual([...'abcdefg'])
})

test('a partial deletion is reported, and its rows stay removed', async () => {
  void chat.actions.deleteMessages([row('a'), row('c')])
  await respond('delete', { deleted: 1 })
  expect([texts(), currentToast.value?.title]).toEqual([['b'], '部分记录删除失败，稍后可能重现'])
})

test('a background shows until the user is known not to be a member', async () => {
  await respond('r', { chatBackgroundUrl: 'old.png' })
  expect(chat.background.url).toContain('old.png')
  await respond('info', { member: false })
  expect(chat.background.url).toBe('')
})

test('a history that already holds the message being sent does not show it twice', async () => {
  enter()
  write('b')
  await respond('messages', {
    list: ['a', 'b'].map((content, index) => ({ id: index + 1, senderType: 1, content })),
  })
  await respond('text', { userMessage: { id: 2 } })
  expect(texts()).toEqual(['a', 'b'])
})
