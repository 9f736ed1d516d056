/** What scrolling a short and a long wall of plans or goods costs. */
import { launchBrowser, openAppIn } from '../../e2e/support/app'
import { catalogueOf } from '../../service/catalogue/store'
import { portraitPath } from '../../service/world/portrait'
import { slowDown } from './support'
import { loadAllPages, measureScrolling } from './support/wall'

async function measureWall(wall: 'plans' | 'goods', cards: number) {
  const browser = await launchBrowser()
  const app = await openAppIn(browser, {
    route: '/pages/avatar/index',
    async prepare(page, service) {
      const store = catalogueOf(service)
      const entries = Array.from({ length: cards }, (_, id) => ({
        ...store[wall][0],
        id,
        coverUrl: portraitPath(id, 'cover'),
      }))
      Object.assign(store, { plans: [], [wall]: entries })
      await slowDown(page)
    },
  })
  if (wall === 'goods') await app.page.getByRole('tab', { name: '娃物' }).click()
  await loadAllPages(app.page, '.entry-card')
  const result = await measureScrolling(app.page, '.entry-card')
  await app.close()
  await browser.close()
  return { wall, cards, ...result }
}

export default async () => [
  await measureWall('plans', 40),
  await measureWall('plans', 500),
  await measureWall('goods', 500),
]
