/**
 * Takes screenshots of a page in both themes:
 *   npm run look -- /pages/help/index [--locale ru-RU] [--signed-out] [--out folder]
 */
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { parseArgs } from 'node:util'
import build from '../e2e/support/build'
import { launchBrowser, openAppIn } from '../e2e/support/app'

const { positionals, values } = parseArgs({
  allowPositionals: true,
  options: {
    locale: { type: 'string', default: 'zh-CN' },
    'signed-out': { type: 'boolean', default: false },
    out: { type: 'string', default: 'test-results' },
  },
})

await build()
mkdirSync(values.out, { recursive: true })
const browser = await launchBrowser()
// Without a route only the start page is taken. Every route is opened once per theme, each time
// through a fresh openAppIn.
for (const route of positionals.length ? positionals : ['/']) {
  for (const theme of ['day', 'night'] as const) {
    const { page, takeProblems, close } = await openAppIn(browser, {
      route,
      theme,
      locale: values.locale,
      signedIn: !values['signed-out'],
    })
    // An idle network does not mean that drawing has ended, so a fixed wait follows before the
    // picture.
    await page.waitForLoadState('networkidle')
    await page.waitForTimeout(600)
    // The query is dropped and each run of other characters becomes one dash:
    // `/pages/help/index?x=1` gives `pages-help-index-day.png`, and `/` leaves nothing, hence
    // `home-day.png`.
    const file = join(
      values.out,
      `${route.split('?')[0].replace(/\W+/g, '-').replace(/^-|-$/g, '') || 'home'}-${theme}.png`,
    )
    await page.screenshot({ path: file })
    console.log(file)
    for (const problem of takeProblems()) console.error(problem)
    await close()
  }
}
await browser.close()
