import type { Locator, Page } from 'playwright-core'
import { chatsOf } from '../../service/chat/history'
import type { ChatRow, ChatSession } from '../../service/chat/rows'
import type { AppOptions, Opened } from '../support/app'
import { fingerOn, openApp } from '../support'

/** Opens a connected chat; `past` is its history, the newest session first. */
export async function openChat(
  past: ChatSession[] = [],
  { agentId = '2001', prepare, ...options }: AppOptions & { agentId?: string } = {},
): Promise<Opened> {
  const app = await openApp({
    ...options,
    route: `/pages/world/chat/index?agentId=${agentId}`,
    async prepare(page, service) {
      chatsOf(service).sessions = past
      await prepare?.(page, service)
    },
  })
  await isOnline(app.page)
  return app
}
export const isOnline = (page: Page) => page.locator('.top-bar .online').waitFor()

/** A session with rows ten minutes apart, alternating from the doll to the user; number 0 is the newest. */
export function conversation(rows: (string | Partial<ChatRow>)[], number = 0): ChatSession {
  const createdAt = Date.UTC(2025, 0, 9 - number)
  return {
    sessionId: `s${number}`,
    agentId: '2001',
    createdAt,
    rows: rows.map((row, index) => ({
      id: number * 1000 + index,
      chatType: index % 2 ? 1 : 2,
      content: '',
      chatDataType: 1,
      createdAt: createdAt + index * 600_000,
      ...(typeof row === 'string' ? { content: row } : row),
    })),
  }
}

export const bubbles = (page: Page) => page.locator('.row .bubble .text').allTextContents()

export async function write(page: Page, text: string) {
  await page.locator('.input-area textarea').fill(text)
  await page.locator('.input-area .send').click()
}

/** Long-presses a message until its menu opens. */
export async function press(page: Page, target: Locator) {
  const { x, y, width, height } = (await target.boundingBox())!
  const touch = await fingerOn(page)
  await touch('touchStart', { x: x + width / 2, y: Math.max(y, 120) + Math.min(height, 600) / 2 })
  await page.getByRole('menu').waitFor()
  await touch('touchEnd')
}

/** A step that pauses a scripted reply until `goOn()`. */
export function pause() {
  let goOn!: () => void
  return { held: new Promise<void>(resolve => (goOn = resolve)), goOn }
}
