/** Frame times while a reply of 200 chunks streams into a conversation. */
import { chatsOf } from '../../service/chat/history'
import { launchBrowser, openAppIn } from '../../e2e/support/app'
import { start, stop } from '../../service/chat/chat'
import type { ChatRow } from '../../service/chat/rows'
import { median, slowDown } from './support'

const chunks = 200
const doll = '2001'

/** Milliseconds between frames from the first chunk to the last, with this many earlier messages. */
async function framesOf(rows: number): Promise<number[]> {
  const browser = await launchBrowser()
  const { page, service, go, close } = await openAppIn(browser, { prepare: slowDown })
  const createdAt = Date.UTC(2025, 0, 1)
  const message = (index: number): ChatRow => ({
    id: index,
    chatType: index % 2 ? 2 : 1,
    content: `${index} ` + '说了什么，'.repeat(index % 12),
    chatDataType: 1,
    createdAt: createdAt + index * 600_000,
  })
  chatsOf(service).sessions = [
    { sessionId: 's', agentId: doll, createdAt, rows: Array.from({ length: rows }, (_, i) => message(i)) },
  ]
  await page.locator('.page-view').waitFor()
  await go(`/pages/world/chat/index?agentId=${doll}`)
  await page.locator('.top-bar .online').waitFor()
  await page.locator('.row').first().waitFor()

  const chunk = (index: number) => [
    20,
    { type: 'tts', state: 'sentence', text: `第${index}句，今天的雪下得很大。` },
  ]
  service.chat.next('text', start, ...Array.from({ length: chunks }, (_, i) => chunk(i + 1)).flat(), stop)
  await page.locator('.input-area textarea').fill('你好')
  await page.locator('.input-area .send').click()
  const frames = await page.evaluate(
    last =>
      new Promise<number[]>(resolve => {
        const frames: number[] = []
        let before = performance.now()
        const onFrame = (now: number) => {
          frames.push(now - before)
          before = now
          if (document.querySelector('.row:last-child')?.textContent?.includes(last)) resolve(frames)
          else requestAnimationFrame(onFrame)
        }
        requestAnimationFrame(onFrame)
      }),
    `第${chunks}句`,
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
      'earlier messages': rows,
      'median frame': `${median(frames).toFixed(0)} ms`,
      'longest frame': `${Math.max(...frames).toFixed(0)} ms`,
    })
  }
  return measures
}
