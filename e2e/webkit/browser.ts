/** WebKit for Linux behind its WebDriver, in a phone-sized window on a screen of its own. */
import { spawn, type ChildProcess, type SpawnOptions } from 'node:child_process'
import { once } from 'node:events'
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { createServer, type AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'

const phone = { width: 390, height: 844 }
const elementKey = 'element-6066-11e4-a52e-4f735466cecf'

/** The first truthy answer of `ask`. */
export async function until<T>(what: string, ask: () => Promise<T>): Promise<NonNullable<T>> {
  let reason = ''
  for (const end = Date.now() + 20_000; Date.now() < end; await pause(50)) {
    const answer = await ask().catch((error: Error) => void (reason = ` (${error.message})`))
    if (answer) return answer
  }
  throw new Error(`waited in vain for ${what}${reason}`)
}

async function freePort() {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  await once(server.close(), 'close')
  return port
}

export async function openWebKit() {
  const home = await mkdtemp(join(tmpdir(), 'webkit-'))
  // The browser's toolbar would keep the window 447 px wide.
  await mkdir(join(home, 'gtk-3.0'))
  await writeFile(join(home, 'gtk-3.0/gtk.css'), '* { min-width: 0; padding: 0; margin: 0; border-width: 0 }')

  const children: { child: ChildProcess; ended: Promise<unknown> }[] = []
  async function start(command: string, args: string[], options: SpawnOptions) {
    const child = spawn(command, args, options)
    await once(child, 'spawn').catch(() => {
      throw new Error(`${command} is missing: apt-get install --no-install-recommends webkit2gtk-driver xvfb`)
    })
    children.unshift({ child, ended: once(child, 'exit') })
    return child
  }

  let address = ''
  async function send<T>(method: string, path: string, body?: object): Promise<T> {
    const signal = AbortSignal.timeout(30_000)
    const reply = await fetch(address + path, { method, body: JSON.stringify(body), signal })
    const { value } = await reply.json()
    if (!reply.ok) throw new Error(`${value.error}: ${value.message}`)
    return value
  }

  async function close() {
    await send('DELETE', '').catch(() => {})
    for (const { child, ended } of children) {
      child.kill()
      await ended
    }
    await rm(home, { recursive: true, force: true, maxRetries: 3 })
  }

  /** Runs a function in the page. tsx wraps inner functions in a helper that the page does not have. */
  const run = <Args extends unknown[], Result>(script: (...args: Args) => Result, ...args: Args) =>
    send<Awaited<Result>>('POST', '/execute/sync', {
      script: `const __name = value => value; return (${script})(...arguments)`,
      args,
    })

  try {
    const screen = await start('Xvfb', ['-displayfd', '1', '-screen', '0', '800x1000x24'], {
      stdio: ['ignore', 'pipe', 'ignore'],
    })
    const DISPLAY = `:${parseInt(String(await once(screen.stdout!, 'data')))}`
    const port = await freePort()
    // Without a graphics card, WebKit's drawing on the GPU crashes now and then.
    const env = { ...process.env, DISPLAY, XDG_CONFIG_HOME: home, WEBKIT_SKIA_ENABLE_CPU_RENDERING: '1' }
    await start('WebKitWebDriver', [`--port=${port}`], { env, stdio: 'ignore' })
    address = `http://127.0.0.1:${port}`
    await until('the driver', () => send('GET', '/status'))
    const { sessionId } = await send<{ sessionId: string }>('POST', '/session', { capabilities: {} })
    address += `/session/${sessionId}`
    const toolbar = await run(() => outerHeight - innerHeight)
    await send('POST', '/window/rect', { width: phone.width, height: phone.height + toolbar })
    await until('the size of a phone', () => run(width => innerWidth === width, phone.width))
  } catch (error) {
    await close()
    throw error
  }

  /** Presses at a point, moves to the right if asked to, and lets go. */
  function press({ x, y }: Point, right = 0) {
    const actions = [
      { type: 'pointerMove', x, y },
      { type: 'pointerDown', button: 0 },
      ...(right ? [{ type: 'pointerMove', x: x + right, y, duration: 200 }] : []),
      { type: 'pointerUp', button: 0 },
    ]
    return send('POST', '/actions', { actions: [{ type: 'pointer', id: 'mouse', actions }] })
  }
  const see = (selector: string, text = '') =>
    until(`${selector} ${text}`, () => run(reachable, selector, text))
  const tap = async (selector: string, text?: string) => press(await see(selector, text))

  return {
    run,
    close,
    press,
    see,
    tap,
    gone: (selector: string) =>
      until(`the end of ${selector}`, () => run(selector => !document.querySelector(selector), selector)),
    async write(selector: string, text: string) {
      await tap(selector)
      const field = await send<Record<string, string>>('GET', '/element/active')
      await send('POST', `/element/${field[elementKey]}/value`, { text })
    },
    open: (url: string) => send('POST', '/url', { url }),
    // The driver's own back skips the entries that were made without a tap, and so leaves the app.
    back: () => run(() => history.back()),
    picture: async () => Buffer.from(await send<string>('GET', '/screenshot'), 'base64'),
  }
}

interface Point {
  x: number
  y: number
}

/** Runs in the page: the middle of the element, once it rests and nothing covers it. */
async function reachable(selector: string, text: string): Promise<Point | null> {
  const middles = () =>
    [...document.querySelectorAll(selector)]
      .filter(element => element.textContent!.includes(text))
      .flatMap(element => {
        const box = element.getBoundingClientRect()
        const [x, y] = [Math.round(box.x + box.width / 2), Math.round(box.y + box.height / 2)]
        return element.contains(document.elementFromPoint(x, y)) ? { x, y } : []
      })
  const [before] = middles()
  await new Promise(resolve => requestAnimationFrame(() => requestAnimationFrame(resolve)))
  const [now] = middles()
  return now && now.x === before?.x && now.y === before?.y ? now : null
}
