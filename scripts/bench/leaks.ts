/** Opens and closes every page five times, and counts what is still alive after each round. */
import type { CDPSession } from 'playwright-core'
import { allRoutes, urlOf } from '../../e2e/flows/routes'
import { launchBrowser, openAppIn } from '../../e2e/support/app'
import { entryRoute } from '../../src/shell/routes'
import { closePages, otherPage } from './support'

export const atFullSpeed = true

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

interface HeapSnapshot {
  snapshot: { meta: { node_fields: string[]; node_types: [string[]] } }
  nodes: number[]
}

/** The bytes of objects, functions and strings. The whole heap also holds compiled code, which grows for many rounds. */
async function dataSize(session: CDPSession) {
  let json = ''
  const collect = ({ chunk }: { chunk: string }) => (json += chunk)
  session.on('HeapProfiler.addHeapSnapshotChunk', collect)
  await session.send('HeapProfiler.takeHeapSnapshot')
  session.off('HeapProfiler.addHeapSnapshotChunk', collect)
  const { snapshot, nodes } = JSON.parse(json) as HeapSnapshot
  const { node_fields: fields, node_types: types } = snapshot.meta
  let size = 0
  for (let node = 0; node < nodes.length; node += fields.length)
    if (/^(object|array|closure|.*string)$/.test(types[0][nodes[node]]))
      size += nodes[node + fields.indexOf('self_size')]
  return size
}

export default async function () {
  const browser = await launchBrowser()
  const { page, go, close } = await openAppIn(browser, {
    prepare: page =>
      page.addInitScript(`globalThis.__name = value => value; globalThis.resources = (${watchResources})()`),
  })
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable')

  async function row(moment: string) {
    await page.waitForTimeout(5000) // toasts and fades end
    for (let pass = 0; pass < 3; pass++) await session.send('HeapProfiler.collectGarbage')
    const { metrics } = await session.send('Performance.getMetrics')
    const metric = (name: string) => metrics.find(each => each.name === name)!.value
    return {
      moment,
      ...(await page.evaluate<object>('resources()')),
      nodes: metric('Nodes'),
      listeners: metric('JSEventListeners'),
      'heap MB': Number((metric('JSHeapUsedSize') / 1e6).toFixed(1)),
      'of it data MB': Number(((await dataSize(session)) / 1e6).toFixed(2)),
    }
  }

  const rows = [await row('the home page alone')]
  for (let round = 1; round <= 5; round++) {
    for (const route of allRoutes.filter(route => route !== entryRoute)) {
      await go(urlOf(route))
      // Not a locator: one that times out leaves a handle on the element, which would count as a leak.
      await page
        .waitForFunction(selector => !!document.querySelector(selector), otherPage, { timeout: 2000 })
        .catch(() => {}) // it may have closed itself
      await closePages(page, round === 1 ? 600 : 150)
    }
    rows.push(await row(`after round ${round}`))
  }
  await close()
  await browser.close()
  return rows
}
