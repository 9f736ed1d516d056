/** How smoothly an answer of 200 pieces runs into a conversation, on a slowed processor. */
import { chatsOf } from '../../service/chat/history'
import { launchBrowser, openAppIn } from '../../e2e/support/app'
import { start, stop } from '../../service/chat/chat'
import type { ChatRow } from '../../service/chat/rows'
import { median, slowDown } from './support'

const pieces = 200
const doll = '2001'

/** ms between the frames from the first piece to the last, with so many rows said before. */
async function framesOf(rows: number): Promise<number[]> {
  const browser = await launchBrowser()
  const { page, service, go, close } = await openAppIn(browser, { prepare: slowDown })
  const createdAt = Date.UTC(2025, 0, 1)
  const said = (index: number): ChatRow => ({
    id: index,
    chatType: index % 2 ? 2 : 1,
    content: `${index} ` + '说了什么，'.repeat(index % 12),
    chatDataType: 1,
    createdAt: createdAt + index * 600_000,
  })
  chatsOf(service).sessions = [
    { sessionId: 's', agentId: doll, createdAt, rows: Array.from({ length: rows }, (_, i) => said(i)) },
  ]
  await page.locator('.page-view').waitFor()
  await go(`/pages/world/chat/index?agentId=${doll}`)
  await page.locator('.top-bar .online').waitFor()
  await page.locator('.row').first().waitFor()

  const piece = (index: number) => [
    20,
    { type: 'tts', state: 'sentence', text: `第${index}句，今天的雪下得很大。` },
  ]
  service.chat.next('text', start, ...Array.from({ length: pieces }, (_, i) => piece(i + 1)).flat(), stop)
  await page.locator('.input-area textarea').fill('你好')
  await page.locator('.input-area .send').click()
  const frames = await page.evaluate(
    last =>
      new Promise<number[]>(resolve => {
        const frames: number[] = []
        let before = performance.now()
        const look = (now: number) => {
          frames.push(now - before)
          before = now
          if (document.querySelector('.row:last-child')?.textContent?.includes(last)) resolve(frames)
          else requestAnimationFrame(look)
        }
        requestAnimationFrame(look)
      }),
    `第${pieces}句`,
  )
  await close()
  await browser.close()
  return frames
}

export default async function () {
  const measures = []
  for (const rows of [30, 300]) {
    const frames = await framesOf(rows)
    measures.push({
      'rows said before': rows,
      'median frame': `${median(frames).toFixed(0)} ms`,
      'longest frame': `${Math.max(...frames).toFixed(0)} ms`,
    })
  }
  return measures
}
