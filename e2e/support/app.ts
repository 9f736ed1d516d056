import { fileURLToPath } from 'node:url'
import { chromium, type Browser, type BrowserContextOptions, type Page } from 'playwright-core'
import { findBrowser } from '../../scripts/browser.mjs'
import { LocalService } from '../../service'
import type { PhoneModel } from '../../service/phone'

/** The folder of the built app, which each build empties; `OUT_DIR` keeps two runs apart. */
export const dist = process.env.OUT_DIR || fileURLToPath(new URL('../../dist', import.meta.url))

export const launchBrowser = (...moreArgs: string[]) =>
  chromium.launch({
    executablePath: findBrowser(),
    args: [
      '--autoplay-policy=no-user-gesture-required',
      '--use-fake-device-for-media-stream',
      '--use-fake-ui-for-media-stream',
      ...moreArgs,
    ],
  })

export interface Opened {
  page: Page
  service: LocalService
  /** Opens a page as the app itself would, with any of its parameters. */
  go(url: string): Promise<void>
  /** Opens a page as a link from outside would. */
  followLink(url: string): Promise<void>
  /** Returns and forgets the uncaught errors, the errors that the app's handlers caught, and the unknown calls. */
  takeProblems(): string[]
  close(): Promise<void>
}

export interface AppOptions {
  /** The page to start on, above the home page, as if the app itself had opened it. */
  route?: string
  /** Starts on a link from outside instead. */
  link?: string
  /** Another build than the shipped one. */
  dist?: string
  theme?: 'day' | 'night'
  locale?: string
  /** Signed in as the sample user unless false. */
  signedIn?: boolean
  /** More keys of the local storage. */
  storage?: Record<string, unknown>
  context?: BrowserContextOptions
  /** The local phone's model; by default the page has no host. */
  phone?: PhoneModel
  /** Lets the app preload pages, which tests otherwise spare themselves by asking to save data. */
  preload?: boolean
  /** A running service; by default the app gets its own. */
  service?: LocalService
  /** Runs before the app is loaded. */
  prepare?: (page: Page, service: LocalService) => Promise<unknown>
}

/**
 * The log tags of Vue's error handler and of the shell's guards around page hooks and event listeners, and the
 * browser's message about whatever the Content-Security-Policy blocks.
 */
const caughtError = /^\[(GlobalVueError|pages|events|loader)\]|Content Security Policy/

/** Runs in the page: adds the entry that src/shell/history.ts would write, and arrives there as by "forward". */
export function pushPage(url: string) {
  const { pages, positions = [] } = history.state
  history.pushState(null, '')
  positions[pages.length] = history.length
  history.replaceState({ pages: [...pages, url], positions }, '')
  dispatchEvent(new PopStateEvent('popstate', { state: history.state }))
}

/** The built app in a phone-sized browser. */
export async function openAppIn(browser: Browser, options: AppOptions = {}): Promise<Opened> {
  const { route = '/', theme = 'day', locale = 'zh-CN', signedIn = true, storage = {} } = options
  const service =
    options.service ?? (await new LocalService({ dist: options.dist ?? dist, phone: options.phone }).listen())
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    reducedMotion: 'reduce',
    locale,
    ...options.context,
  })
  const { user } = service
  const stored = {
    appThemeMode: theme,
    locale,
    ...(signedIn && { token: service.state.signIn(user), userInfo: user, hasLoggedInBefore: true }),
    ...storage,
  }
  await context.addInitScript(values => {
    // Skips frames, and keeps the app's own changes over a reload.
    if (self !== top || localStorage.length) return
    for (const [key, value] of Object.entries(values)) localStorage.setItem(key, JSON.stringify(value))
  }, stored)
  await context.addInitScript(url => {
    if (self !== top || history.state || url === '/' || !location.protocol.startsWith('http')) return
    const pages = url.startsWith('/pages/home/index/index') ? [url] : ['/', url]
    history.replaceState({ pages: [] }, '')
    for (let depth = 1; depth <= pages.length; depth++)
      history.pushState({ pages: pages.slice(0, depth) }, '')
  }, route)
  if (!options.preload)
    await context.addInitScript(`Object.defineProperty(navigator.connection, 'saveData', { value: true })`)
  const page = await context.newPage()
  const errors: string[] = []
  page.on('pageerror', error => errors.push(error.stack || error.message))
  page.on('console', message => {
    if (message.type() === 'error' && caughtError.test(message.text())) errors.push(message.text())
  })
  await options.prepare?.(page, service)
  await page.goto(`http://localhost:${service.port}/#${options.link ?? route}`)
  /** A move in the history is lost until the first page shows. */
  const started = () => page.locator('.page-view').first().waitFor({ state: 'attached' })
  return {
    page,
    service,
    async go(url) {
      await started()
      await page.evaluate(pushPage, url)
    },
    async followLink(url) {
      await started()
      await page.evaluate(hash => void (location.hash = hash), url)
    },
    takeProblems: () => [
      ...errors.splice(0),
      ...service.unknownCalls.splice(0).map(route => `unknown call: ${route}`),
    ],
    async close() {
      await context.close()
      if (!options.service) await service.close()
    },
  }
}
