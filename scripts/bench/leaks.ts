/** Opens and closes every page five times, and counts what is still alive after each round. */
import { setTimeout as sleep } from 'node:timers/promises'
import { allRoutes, urlOf } from '../../e2e/flows/routes'
import { launchBrowser } from '../../e2e/support/app'
import { entryRoute } from '../../src/shell/routes'
import { openBareApp } from './support/bare-app'

export const atFullSpeed = true

/**
 * V8 gives a function type feedback and machine code only once it has run often enough, so that its heap grows for
 * dozens of rounds whatever the app does. With these flags a function has all it will ever get after its first runs.
 */
const interpreterOnly =
  '--js-flags=--no-sparkplug --no-maglev --no-turbofan --no-lazy-feedback-allocation --no-flush-bytecode'

/** Runs in the page: follows every resource that a page has to release, and returns their counter. */
function watchResources() {
  type Method = (this: never, ...args: never[]) => unknown
  /** Calls `note` with the result and the arguments after each call of the method. */
  function after(owner: object, name: string, note: (result: never, ...args: never[]) => void) {
    const methods = owner as Record<string, Method>
    const original = methods[name]
    methods[name] = function (...args) {
      const result = original.apply(this, args)
      note((result instanceof Promise ? this : result) as never, ...args)
      return result
    }
  }
  /** Collects the instances of a global class. */
  function instances<T extends object>(name: string) {
    const made: WeakRef<T>[] = []
    const classes = window as unknown as Record<string, new (...args: unknown[]) => T>
    classes[name] = new Proxy(classes[name], {
      construct: (Class, args) => made[made.push(new WeakRef(new Class(...args))) - 1].deref()!,
    })
    return made
  }
  const count = <T extends object>(all: WeakRef<T>[], isAlive: (one: T) => boolean) =>
    new Set(all.map(ref => ref.deref()).filter(one => one && isAlive(one))).size

  const sockets = instances<WebSocket>('WebSocket')
  const audio = instances<AudioContext>('AudioContext')
  const players: WeakRef<HTMLMediaElement>[] = []
  after(HTMLMediaElement.prototype, 'play', player => players.push(new WeakRef(player)))
  const contexts: WeakRef<WebGLRenderingContext>[] = []
  after(HTMLCanvasElement.prototype, 'getContext', (context, kind: string) => {
    if (context && kind.startsWith('webgl')) contexts.push(new WeakRef(context))
  })
  const urls = new Set<string>()
  after(URL, 'createObjectURL', url => urls.add(url))
  after(URL, 'revokeObjectURL', (_, url) => urls.delete(url))
  /** When each timer ends by itself. */
  const timers = new Map<number, number>()
  after(window, 'setTimeout', (id, _, delay: number) => timers.set(id, performance.now() + (delay || 0)))
  after(window, 'setInterval', id => timers.set(id, Infinity))
  for (const name of ['clearTimeout', 'clearInterval']) after(window, name, (_, id) => timers.delete(id))

  return () => {
    for (const [id, end] of timers) if (end < performance.now()) timers.delete(id)
    return {
      sockets: count(sockets, socket => socket.readyState <= socket.OPEN),
      timers: timers.size,
      players: count(players, player => !player.paused) + count(audio, ({ state }) => state === 'running'),
      'WebGL contexts': count(contexts, context => !context.isContextLost()),
      'object URLs': urls.size,
    }
  }
}

export default async function () {
  const browser = await launchBrowser(interpreterOnly)
  const app = await openBareApp(browser, {
    initScript: `globalThis.resources = (${watchResources})()`,
    atFullSpeed,
  })
  const { send, evaluate } = app

  async function row(moment: string) {
    await sleep(5000) // toasts and fades end
    for (let pass = 0; pass < 3; pass++) await send('HeapProfiler.collectGarbage')
    const resources = await evaluate<object>('resources()')
    const { nodes, jsEventListeners: listeners } = await send('Memory.getDOMCounters')
    const { usedSize } = await send('Runtime.getHeapUsage')
    return { moment, ...resources, nodes, listeners, 'heap MB': Number((usedSize / 1e6).toFixed(2)) }
  }

  const rows = [await row('the home page alone')]
  for (let round = 1; round <= 5; round++) {
    for (const route of allRoutes.filter(route => route !== entryRoute)) {
      await app.timeOpening(urlOf(route))
      await sleep(round === 1 ? 600 : 150)
      await app.closePages()
    }
    rows.push(await row(`after round ${round}`))
  }
  await app.close()
  await browser.close()
  return rows
}
