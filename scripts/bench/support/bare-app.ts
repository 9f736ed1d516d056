import { once } from 'node:events'
import { connect, createServer, type AddressInfo } from 'node:net'
import type { Browser, CDPSession } from 'playwright-core'
import { dist, pushPage } from '../../../e2e/support/app'
import { LocalService } from '../../../service'
import { entryRoute } from '../../../src/shell/routes'
import { cpuSlowdown, whenPainted } from '.'

interface Reply {
  id?: number
  result: never
  error?: { message: string }
}

/**
 * Runs in the page: returns to the `home` route, past any question about leaving. Where going back does not help, an
 * empty web viewer takes the top page's place. Not `history.back()`: on a slow page two such steps add up.
 */
async function closePages(home: string) {
  for (const button of document.querySelectorAll('button'))
    if (`${button.ariaLabel}${button.textContent}`.includes('挂断')) button.click()
  const routes = () =>
    [...document.querySelectorAll<HTMLElement>('.page-view')].map(view => view.dataset.route)
  for (let tries = 0; routes().join() !== home; tries++) {
    if (tries > 30) throw new Error(`There is no way back from ${location.hash}`)
    const below = (history.state.pages as string[]).slice(0, -1)
    if (tries % 3 < 2 && below.length) await navigation.back().finished?.catch(() => {})
    else {
      const pages = [...below, below.length ? '/pages/webview/index' : '/']
      history.replaceState({ ...history.state, pages }, '')
      dispatchEvent(new PopStateEvent('popstate', { state: history.state }))
    }
    await new Promise(resolve => setTimeout(resolve, 400)) // the slide
  }
}

/** Passes connections on to a port, and holds all that the browser sends for `latency` ms. */
async function listenWithLatency(port: number, latency: number) {
  const proxy = createServer(browser => {
    const service = connect(port, 'localhost')
    browser.on('data', data => setTimeout(() => service.write(data), latency))
    browser.on('close', () => service.destroy())
    service.pipe(browser)
    for (const socket of [browser, service]) socket.on('error', () => {})
  })
  await once(proxy.listen(0), 'listening')
  return proxy
}

interface BareOptions {
  /** Runs in the page before the app. */
  initScript?: string
  /** Another build than the app's. */
  folder?: string
  /** Added to every request, in ms. */
  latency?: number
  atFullSpeed?: boolean
  signedIn?: boolean
}

/**
 * The app in a phone-sized page that Playwright does not drive. Playwright turns on DevTools' network and
 * console agents, which no user has: they slow down and keep a record of every request, and change what a logged
 * error holds on to.
 */
export async function openBareApp(browser: Browser, options: BareOptions = {}) {
  const { initScript = '', folder = dist, latency, atFullSpeed, signedIn = true } = options
  const service = await new LocalService({ dist: folder }).listen()
  const proxy = latency ? await listenWithLatency(service.port, latency) : undefined
  const port = proxy ? (proxy.address() as AddressInfo).port : service.port
  const { user } = service
  const stored = {
    locale: 'zh-CN',
    ...(signedIn && { token: service.state.signIn(user), userInfo: user }),
    hasLoggedInBefore: true,
  }

  const root = await browser.newBrowserCDPSession()
  const { browserContextId } = await root.send('Target.createBrowserContext')
  const { targetId } = await root.send('Target.createTarget', { url: 'about:blank', browserContextId })
  const { sessionId } = await root.send('Target.attachToTarget', { targetId })

  const waiting = new Map<number | undefined, (reply: Reply) => void>()
  root.on('Target.receivedMessageFromTarget', ({ message }) => {
    const reply = JSON.parse(message) as Reply
    waiting.get(reply.id)?.(reply)
  })
  const send: CDPSession['send'] = (method, params) =>
    new Promise((resolve, reject) => {
      const id = waiting.size + 1
      waiting.set(id, ({ result, error }) => (error ? reject(new Error(error.message)) : resolve(result)))
      const message = JSON.stringify({ id, method, params })
      root.send('Target.sendMessageToTarget', { sessionId, message }).catch(reject)
    })

  async function evaluate<Value>(expression: string): Promise<Value> {
    const reply = await send('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true })
    if (reply.exceptionDetails) throw new Error(reply.exceptionDetails.exception?.description)
    return reply.result.value
  }

  await send('Emulation.setDeviceMetricsOverride', {
    width: 390,
    height: 844,
    deviceScaleFactor: 1,
    mobile: true,
  })
  if (!atFullSpeed) await send('Emulation.setCPUThrottlingRate', { rate: cpuSlowdown })
  await send('Page.enable')
  await send('Page.addScriptToEvaluateOnNewDocument', {
    source: `if (self === top) {
      for (const [key, value] of ${JSON.stringify(Object.entries(stored))}) localStorage[key] = JSON.stringify(value)
      globalThis.__name = value => value // tsx wraps functions in this helper
      Object.assign(globalThis, { pushPage: ${pushPage}, closePages: ${closePages}, whenPainted: ${whenPainted} })
      ${initScript}
    }`,
  })
  await send('Page.navigate', { url: `http://localhost:${port}/` })

  return {
    send,
    evaluate,
    /** Milliseconds until the page's first frame is painted, and its `AfterPaint` content. None if it takes over 3 s. */
    timeOpening: (url: string) =>
      evaluate<number[]>(`(async () => {
        let start // after pushPage's own writes to the history; the app then makes one, as after a tap
        addEventListener('popstate', () => (start = performance.now()), { capture: true, once: true })
        pushPage(${JSON.stringify(url)})
        const first = await whenPainted('.page-view + .page-view', 3000)
        if (!first) return []
        await document.querySelector('.page-view + .page-view > .page-scroll')?.getAnimations()[0]?.finished
        return [first, await whenPainted('body')].map(time => Math.round(time - start))
      })()`),
    closePages: () => evaluate(`closePages('${entryRoute}')`),
    async close() {
      await root.send('Target.disposeBrowserContext', { browserContextId })
      await root.detach()
      proxy?.close()
      await service.close()
    },
  }
}
