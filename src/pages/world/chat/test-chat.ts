import { afterEach, beforeAll, beforeEach, vi } from 'vitest'
import { FakeUpload } from '@/api/fake-upload'
import { removeStorage } from '@/platform/storage'
import { hideToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { loadTexts } from '@/texts'
import { FakeSocket } from '@/features/conversation/fake-socket'
import { createChat, type Chat } from './chat'

/**
 * Opens a chat without a history, with fake timers for each test. `replies` queues responses by the last two path segments; the last
 * response repeats, and a path without one fails.
 */
export function useTestChat() {
  const stage = {
    chat: undefined as unknown as Chat,
    replies: {} as Record<string, (object | Promise<object>)[]>,
    /** Every request so far. */
    sent: [] as { path: string; body: unknown }[],
    settle: () => vi.advanceTimersByTimeAsync(0),
  }
  beforeAll(() => loadTexts('en-US'))
  beforeEach(async () => {
    vi.useFakeTimers({ now: new Date('2025-03-07T20:00:00') })
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    vi.stubGlobal('WebSocket', FakeSocket)
    vi.stubGlobal('XMLHttpRequest', FakeUpload)
    vi.stubGlobal('fetch', async (url: string, { body }: RequestInit) => {
      const path = new URL(url, 'http://x').pathname.split('/').slice(-2).join('/')
      stage.sent.push({ path, body: typeof body === 'string' ? JSON.parse(body) : body })
      const listed = stage.replies[path] ?? [{ code: 500, msg: 'busy' }]
      return Response.json(await (listed.length > 1 ? listed.shift() : listed[0]))
    })
    userStore.setToken('secret')
    for (const path in stage.replies) delete stage.replies[path]
    stage.replies['1/sessions'] = [{ code: 0, data: [] }]
    FakeSocket.all = []
    stage.chat = createChat({ agentId: '1' }, vi.fn())
    FakeSocket.last.greet()
    await stage.settle()
    stage.replies['1/sessions'] = [{ code: 0, data: [{ sessionId: 's1' }] }]
    stage.sent.length = 0
  })
  afterEach(() => {
    stage.chat.release()
    removeStorage('typedTexts')
    hideToast()
    vi.unstubAllGlobals()
  })
  return stage
}
