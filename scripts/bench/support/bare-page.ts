/*
 * Opens a tab through a browser-wide DevTools session and returns two ways to talk to it: `send`
 * for protocol commands and `evaluate` for expressions, which is built on `send`. Commands travel
 * as JSON inside messages to the target, and replies come back as events that are matched by id.
 * The tab starts blank, so that screen size, reduced motion and the init script are in place
 * before it goes to the real address.
 */
import type { Browser, CDPSession } from 'playwright-core'

interface Reply {
  id?: number
  result: never
  error?: { message: string }
}

/**
 * A phone-sized page that Playwright does not drive, for measuring memory. Playwright turns on DevTools' network and
 * console agents: one keeps a record of every request, the other changes what a logged error holds on to.
 */
export async function openBarePage(browser: Browser, url: string, initScript: string) {
  const root = await browser.newBrowserCDPSession()
  const { targetId } = await root.send('Target.createTarget', { url: 'about:blank' })
  const { sessionId } = await root.send('Target.attachToTarget', { targetId })

  // Entries stay after their reply, which keeps `size + 1` unique as the next id. Protocol events
  // carry no id and find no entry.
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
  await send('Emulation.setEmulatedMedia', {
    features: [{ name: 'prefers-reduced-motion', value: 'reduce' }],
  })
  await send('Page.enable')
  // The script would otherwise run in iframes as well.
  await send('Page.addScriptToEvaluateOnNewDocument', { source: `if (self === top) { ${initScript} }` })
  await send('Page.navigate', { url })
  return { send, evaluate }
}
