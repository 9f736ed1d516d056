/** What a typed character costs the main thread in a short and in a long play. */
import { composer, addPlay, playUrl, sendTurn } from '../../e2e/story/reader'
import { launchBrowser, openAppIn } from '../../e2e/support/app'
import { stateOf } from '../../service/story/play-records'
import { slowDown } from './support'

/**
 * 25 characters repeated 16 times make 400, so the two samples below are asked for at 30 and at
 * 370.
 */
const answer = '她把伞往这边挪了挪「别淋湿了」（其实是想靠近一点）'.repeat(16)

/**
 * Takes the cost as a slope between two moments of the same answer, so that whatever the page
 * spent on loading and on opening the play cancels out.
 */
async function typingCost(passages: number) {
  const browser = await launchBrowser()
  const app = await openAppIn(browser, {
    route: playUrl,
    async prepare(page, service) {
      // `passages` has to be even: `Array(passages / 2)` throws on a fraction.
      const state = stateOf(
        service,
        addPlay(service, Array<string>(passages / 2).fill('「然后呢？」'), { chapters: [] }),
      )
      // The user's line is the one that `sendTurn` types below, and the narration after it is the
      // text whose typing is measured.
      state.messages!.push(
        { id: 1, role: 'user', content: '走吧' },
        { id: 2, role: 'narration', content: answer },
      )
      service.next('POST /app/story/reader/advance', { data: state })
      await slowDown(page)
    },
  })
  const { page } = app
  const session = await page.context().newCDPSession(page)
  // Thread ticks count the time the thread really works, so the pauses between characters cost
  // nothing.
  await session.send('Performance.enable', { timeDomain: 'threadTicks' })

  async function sampleAt(length: number) {
    const typed = await page.waitForFunction(
      length => {
        // Returns the count itself, not `true`: with a poll every 250 ms the text may already be
        // longer than asked, and the division needs the real length.
        const count = document.querySelector('.end')!.previousElementSibling!.textContent.length
        return count >= length && count
      },
      length,
      { polling: 250, timeout: 120_000 },
    )
    const { metrics } = await session.send('Performance.getMetrics')
    // The metrics are running totals in seconds.
    const ms = (name: string) => 1000 * metrics.find(metric => metric.name === name)!.value
    return {
      characters: (await typed.jsonValue()) as number,
      total: ms('TaskDuration'),
      script: ms('ScriptDuration'),
    }
  }

  await composer(page).waitFor()
  await sendTurn(page, '走吧')
  await page.locator('article[aria-busy=true]').waitFor()
  const [from, to] = [await sampleAt(30), await sampleAt(answer.length - 30)]
  await app.close()
  await browser.close()
  // With 500 ms at 32 characters and 1180 ms at 372, a character costs 680 / 340 = 2 ms.
  const each = (key: 'total' | 'script') => (to[key] - from[key]) / (to.characters - from.characters)
  return { passages, total: each('total'), script: each('script') }
}

export default async () => {
  const costs = [await typingCost(10), await typingCost(300)]
  return costs.map(({ passages, total, script }) => ({
    passages,
    'main thread per character': `${total.toFixed(2)} ms`,
    'of that script': `${script.toFixed(2)} ms`,
    'times the short play': (total / costs[0].total).toFixed(2),
  }))
}
