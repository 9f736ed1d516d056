import type { Browser } from 'playwright-core'
import { afterAll, afterEach, beforeAll } from 'vitest'
import { launchBrowser, openAppIn, type AppOptions, type Opened } from './app'

export * from './actions'

const disabledFeatures = [
  // They load pages of the browser's own into each window, which takes a third of the tests' time.
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  // Of Playwright's own list, which this one replaces:
  'AimEnabled',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'HttpsUpgrades',
  'OptimizationHints',
  'PaintHolding',
  'PreconnectToSearch',
  'ThirdPartyStoragePartitioning',
]

let browser: Browser
const opened: Opened[] = []

beforeAll(async () => {
  browser = await launchBrowser(`--disable-features=${disabledFeatures}`)
})
afterEach(async () => {
  const apps = opened.splice(0)
  const problems = apps.flatMap(app => app.takeProblems())
  await Promise.all(apps.map(app => app.close()))
  if (problems.length) throw new Error(problems.join('\n\n'))
})
afterAll(() => browser?.close())

/** Opens the app for one test. The test fails if the app throws or calls something that the service does not know. */
export async function openApp(options?: AppOptions): Promise<Opened> {
  const app = await openAppIn(browser, options)
  opened.push(app)
  return app
}
