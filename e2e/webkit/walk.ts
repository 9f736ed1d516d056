/**
 * `npm run test:webkit [-- part of a route]` signs in, chats and opens every page in WebKit, the engine of the
 * iPhone's web view. It fails when a step fails or a script throws, and leaves pictures in test-results/webkit.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { LocalService } from '../../service'
import { captchasOf } from '../../service/routes/user'
import { entryRoute, type Route } from '../../src/shell/routes'
import { faultsOfTopPage, textKeyPattern } from '../flows/page-faults'
import { allRoutes, urlOf } from '../flows/routes'
import { dist, pushPage } from '../support/app'
import buildApp from '../support/build'
import { openWebKit, until } from './browser'

declare global {
  interface Window {
    notedErrors?: string[]
  }
}

/** Runs in the page: notes what goes wrong from now on. */
function noteErrors() {
  const errors: string[] = (window.notedErrors = [])
  const { error } = console
  console.error = (...words) => (errors.push(words.join(' ')), error(...words))
  // Without an `error` it only says that a ResizeObserver goes on in the next frame.
  addEventListener('error', event => event.error && errors.push(event.message))
  addEventListener('unhandledrejection', event => errors.push(`unhandled: ${event.reason}`))
}

await buildApp()
const service = await new LocalService({ dist }).listen()
const base = `http://localhost:${service.port}`
const browser = await openWebKit()
const { run, see, tap, write, gone } = browser

/** Loads the app anew on its home page. */
async function launch() {
  await browser.open(`${base}/static/brand/mark.svg`)
  await run(() => {
    localStorage.setItem('locale', '"zh-CN"')
    localStorage.setItem('hasLoggedInBefore', 'true')
  })
  await browser.open(`${base}/`)
  await run(noteErrors)
  await see('.footer-bar')
}

async function signIn() {
  await launch()
  await run(pushPage, '/pages/auth/login/index')
  await write('[placeholder="请输入手机号码"]', '13800138000')
  captchasOf(service).puzzleTypes = ['SLIDER']
  await tap('button', '发送验证码')
  const pictures = await until('a puzzle', () =>
    run(() => document.querySelector('.captcha')?.innerHTML.match(/(?<=base64,)[\w+/=]+/g)),
  )
  const [, gap] = /translate\((\d+) \d+\)" fill="#241c12"/.exec(pictures.map(atob).join())!
  await browser.press(await see('.captcha .handle'), Number(gap))
  await see('button', '秒后重试')
  await write('[placeholder="请输入验证码"]', '123456')
  await tap('[role="checkbox"], [type="checkbox"]')
  await tap('button', '登录/注册')
  await see('[data-guide="chat"]')
}

async function chat() {
  await tap('[data-guide="chat"]')
  await see('.top-bar .online')
  await tap('.top-bar [aria-label="关闭声音"]') // WebKit for Linux may freeze when a sound is ended as it begins
  await write('.input-area textarea', '你好')
  await tap('.input-area .send')
  await until('the reply', async () => {
    const [mine, reply] = await run(() =>
      [...document.querySelectorAll('.row .bubble .text')].slice(-2).map(text => text.textContent),
    )
    return mine === '你好' && reply
  })
}

async function goBack() {
  await browser.back()
  await gone('.input-area')
  await tap('.head .type')
  await see('.modal-sheet .panel')
  await browser.back()
  await gone('.modal-sheet')
}

/** Runs in the page: whether a second has passed without a download or a page's slide. */
async function isAtRest() {
  const downloads = () => performance.getEntriesByType('resource').length
  const before = downloads()
  await new Promise(resolve => setTimeout(resolve, 1000))
  return downloads() === before && !document.querySelector('.page-stack.moving, .loading-bar')
}

async function visit(route: Route) {
  await launch()
  await run(pushPage, urlOf(route))
  await until('the page', async () => {
    if (!(await run(isAtRest))) return false
    const faults = await run(faultsOfTopPage, textKeyPattern)
    if (faults.length) throw new Error(faults.join(', '))
    return true
  })
}

const routes = allRoutes.filter(route => route !== entryRoute && route.includes(process.argv[2] ?? ''))
const steps = [
  ...Object.entries({ signIn, chat, goBack }),
  ...routes.map(route => [route, () => visit(route)] as const),
]

await mkdir('test-results/webkit', { recursive: true })
try {
  for (const [name, step] of steps) {
    const failure = await step().catch((error: Error) => error.message)
    await writeFile(`test-results/webkit/${name.replaceAll('/', '-')}.png`, await browser.picture())
    const errors = [failure ?? [], await run(() => window.notedErrors?.splice(0) ?? [])].flat()
    console.log(errors.length ? '✗' : '✓', name, ...errors)
    if (errors.length) process.exitCode = 1
  }
} finally {
  await browser.close()
  await service.close()
}
