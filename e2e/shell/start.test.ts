import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openApp } from '../support'
import { weightOf } from '../support/weight'

const dollsShown = (page: Page, name = 'Next doll') => page.getByRole('button', { name }).waitFor()

test('the first screen needs only the dolls and 110 kB of script, style and texts; nothing is requested twice', async () => {
  const requests: string[] = []
  const { page, service } = await openApp({
    locale: 'ru-RU', // the heaviest texts
    async prepare(page) {
      page.on('request', request => request.resourceType() !== 'image' && requests.push(request.url()))
      // No timer fires, so nothing that is put off until later loads.
      await page.clock.install({ time: 0 })
      await page.clock.pauseAt(1e6)
    },
  })
  await dollsShown(page, 'Следующая кукла')
  expect(await weightOf(page.url(), requests)).toBeLessThan(110)
  expect(service.log.map(({ route }) => route).sort()).toEqual(['GET /agent/list', 'GET /app/pin/list'])

  await page.clock.resume()
  await expect.poll(() => requests.join()).toContain('/user/time')
  expect(requests.filter((url, index) => requests.indexOf(url) < index)).toEqual([])
})

test('the oldest supported browser shows the dolls; an older one shows a sentence', async () => {
  const without = (names: string) =>
    openApp({ locale: 'en-US', prepare: page => page.addInitScript(names.replace(/\S+/g, 'delete $&;')) })

  const oldest = await without('AbortSignal.timeout HTMLElement.prototype.inert Crypto.prototype.randomUUID')
  await dollsShown(oldest.page)

  const older = await without('Array.prototype.findLast')
  expect(await older.page.locator('body').innerText()).toMatch(/^Please update/)
  expect(older.service.log).toEqual([])
})

test.each(['json', 'js', 'css'])(
  'a start whose %s fails offers a retry in the stored language',
  async type => {
    const languages = new Set<string>()
    const { page } = await openApp({
      locale: 'en-US',
      async prepare(page) {
        page.on(
          'request',
          request => request.url().includes('/chat/agent/') && languages.add(request.headers()['x-locale']),
        )
        await page.route(`**/assets/**/*.${type}`, route => route.abort())
      },
    })
    await page.getByRole('alert').getByText('Could not load').waitFor()
    await page.unrouteAll()
    await page.getByRole('button', { name: 'Retry' }).click()
    await dollsShown(page)
    expect([...languages]).toEqual(['en_US'])
  },
)

test('a change of language that fails says so and changes nothing; the next one reaches covered pages too', async () => {
  const { page, go } = await openApp()
  await dollsShown(page, '下一只娃')
  await go('/pages/world/user/index')
  const chooseEnglish = async () => {
    await page.getByRole('button', { name: /语言/ }).click()
    await page.getByRole('menuitemradio', { name: 'English' }).click()
  }
  await page.route('**/*.en-US.json', route => route.abort(), { times: 1 })
  await chooseEnglish()
  await page.getByText('语言切换失败').waitFor()
  expect(await page.evaluate(() => localStorage.locale as string)).toBe('"zh-CN"')

  await chooseEnglish()
  await page.getByRole('button', { name: /Language/ }).waitFor()
  await page.goBack()
  await dollsShown(page)
})
