/** What a key press costs in a story of one chapter and in one that uses up a member's quotas. */
import type { Locator } from 'playwright-core'
import { launchBrowser, openAppIn } from '../../e2e/support/app'
import { grantMembership } from '../../service/payment/membership'
import { allStories } from '../../service/story/stories'
import type { StoryChapter } from '../../src/api/modules/story'
import { median, slowDown } from './support'

/** 200 characters, so that fifty chapters fill the quota. */
const chapter = (): StoryChapter => ({
  title: '雨夜',
  interval: 'continuous',
  closing: '字'.repeat(18),
  sediment: '字'.repeat(10),
  avoid: ['字'.repeat(10)],
  beats: Array.from({ length: 4 }, () => ({
    what: '字'.repeat(30),
    until: '字'.repeat(10),
    fork: false,
    options: [],
  })),
})

/** The median milliseconds of main-thread work for a character, up to the end of its frame. */
async function keyPressCost(field: Locator) {
  await field.click()
  const costs = await field.evaluate(async () => {
    const costs: number[] = []
    for (let press = 0; press < 80; press++) {
      await new Promise(requestAnimationFrame)
      const start = performance.now()
      document.execCommand(press % 2 ? 'delete' : 'insertText', false, '雨')
      // A message posted from a frame callback arrives after that frame's layout and paint.
      const { port1, port2 } = new MessageChannel()
      await new Promise(resolve => {
        port1.onmessage = resolve
        port2.postMessage(null)
      })
      costs.push(performance.now() - start)
    }
    return costs
  })
  return `${median(costs).toFixed(1)} ms`
}

async function measure(chapters: number) {
  const browser = await launchBrowser()
  const { page, close } = await openAppIn(browser, {
    route: '/pages/world/story/editor/index?id=5001',
    async prepare(page, service) {
      grantMembership(service, 1)
      const { content } = allStories(service).find(({ id }) => id === 5001)!
      content.chapters = Array.from({ length: chapters }, chapter)
      if (chapters > 1)
        Object.assign(content, { opening: '字'.repeat(10_000), openingMarkup: '卡'.repeat(10_000) })
      await slowDown(page)
    },
  })
  const field = (name: string) => page.getByRole('textbox', { name }).first()
  const title = await keyPressCost(field('标题'))
  await page.getByRole('button', { name: '章 · 节拍' }).click()
  const closing = await keyPressCost(field('收束点'))
  await page.getByRole('button', { name: '编排这一章的节拍' }).first().click()
  const beat = await keyPressCost(field('发生什么'))
  await close()
  await browser.close()
  return { chapters, 'key in the title': title, 'in a chapter': closing, 'in a beat': beat }
}

export default async () => [await measure(1), await measure(50)]
