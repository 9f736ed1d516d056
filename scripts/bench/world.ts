/** What scrolling a short and a long feed costs, and what the doll page holds after a hundred swipes. */
import { launchBrowser, openAppIn, type Opened } from '../../e2e/support/app'
import { allAgents, findAgent } from '../../service/agents'
import { allStories } from '../../service/story/stories'
import { portraitPath } from '../../service/world/portrait'
import { slowDown } from './support'
import { loadAllPages, measureScrolling } from './support/wall'

/** Opens a feed of this many dolls, with all its pages loaded, and measures it. */
async function withFeed(cards: number, measure: (app: Opened) => Promise<object>) {
  const browser = await launchBrowser()
  const app = await openAppIn(browser, {
    route: '/pages/world/index/index',
    async prepare(page, service) {
      const model = findAgent(service, 3101)!
      const doll = (n: number) => ({
        ...model,
        agentId: `d${n}`,
        agentName: `d${n}`,
        agentLogo: portraitPath(n, 'cover'),
      })
      allAgents(service).splice(0, Infinity, ...Array.from({ length: cards }, (_, n) => doll(n)))
      allStories(service).length = 0
      await slowDown(page)
    },
  })
  await loadAllPages(app.page, '.feed-card')
  const result = await measure(app)
  await app.close()
  await browser.close()
  return { cards, ...result }
}

const scrolling = ({ page }: Opened) => measureScrolling(page, '.feed-card')

async function swiping({ page, service }: Opened) {
  await page.locator('.feed-card').first().click()
  for (let swipes = 0; swipes < 100; swipes++) {
    await page.getByRole('button', { name: `d${swipes}`, exact: true }).hover()
    await page.mouse.move(195, 550)
    await page.mouse.down()
    await page.mouse.move(195, 250, { steps: 2 })
    await page.mouse.up()
  }
  await page.getByRole('article', { name: 'd100' }).waitFor()
  await page.locator('.doll-stage').nth(3).waitFor()
  return {
    'dolls requested in 100 swipes': service.log.filter(({ route }) => route.includes('agentInfo')).length,
    'dolls held': await page.locator('.doll-stage').count(),
  }
}

export default async () => [
  await withFeed(40, scrolling),
  await withFeed(500, scrolling),
  await withFeed(110, swiping),
]
