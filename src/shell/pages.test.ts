// @vitest-environment happy-dom
import { watchEffect } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { askConfirm, openConfirm } from './dialogs'
import * as shell from './pages'
import { entryRoute, type PageTarget } from './routes'

const log: string[] = []
const nameOf = (page: shell.Page) => page.options.agentId ?? page.route.split('/')[1]

/** Stands in for the screen: mounts a page as soon as its code is there. */
watchEffect(() => {
  for (const page of shell.pageStack) {
    if (!page.component || page.mounted) continue
    for (const name of ['show', 'hide', 'unload'] as const)
      page.hooks[name].push(() => log.push(`${nameOf(page)} ${name}`))
    shell.pageMounted(page)
  }
})

const chat = (agentId: number): PageTarget => ['pages/world/chat/index', { agentId }]
const stack = () => shell.pageStack.map(nameOf)

beforeEach(async () => {
  vi.spyOn(history, 'go').mockImplementation(
    () => void queueMicrotask(() => dispatchEvent(new Event('popstate'))),
  )
  if (!shell.pageStack.length)
    await shell.startPages({
      loaders: {
        'pages/help/index': () => Promise.reject(new Error('offline')),
        'pages/Regarding/index': () => new Promise(() => {}),
      },
      fallback: async () => ({ default: {} }),
      resolveLink: url => url,
      onLoadFailure() {},
    })
  await shell.relaunchPage(entryRoute)
  log.length = 0
})

test.each<[string, () => Promise<unknown>, string[], string[]]>([
  ['open', () => shell.openPage(...chat(1)), ['home', '1'], ['home hide', '1 show']],
  [
    'the same route twice, and back',
    async () => {
      await shell.openPage(...chat(1))
      await shell.openPage(...chat(2))
      log.length = 0
      await shell.goBack()
    },
    ['home', '1'],
    ['2 hide', '2 unload', '1 show'],
  ],
  [
    'back by several',
    async () => {
      for (const n of [1, 2, 3]) await shell.openPage(...chat(n))
      log.length = 0
      await shell.goBack(2)
    },
    ['home', '1'],
    ['3 hide', '3 unload', '2 unload', '1 show'],
  ],
  [
    'replace',
    async () => {
      await shell.openPage(...chat(1))
      log.length = 0
      await shell.replacePage(...chat(2))
    },
    ['home', '2'],
    ['1 hide', '1 unload', '2 show'],
  ],
  [
    'relaunch',
    async () => {
      await shell.openPage(...chat(1))
      log.length = 0
      await shell.relaunchPage(...chat(2))
    },
    ['2'],
    ['1 hide', '1 unload', 'home unload', '2 show'],
  ],
  [
    'two taps on one link',
    () => Promise.all([shell.openPage(...chat(1)), shell.openPage(...chat(1))]),
    ['home', '1'],
    ['home hide', '1 show'],
  ],
  [
    'the app leaves the front and comes back',
    async () => {
      await shell.openPage(...chat(1))
      log.length = 0
      shell.setForeground(false)
      shell.setForeground(true)
    },
    ['home', '1'],
    ['1 hide', '1 show'],
  ],
])('%s', async (_, act, pages, hooks) => {
  await act()
  expect(stack()).toEqual(pages)
  expect(log).toEqual(hooks)
})

test.each([
  ['a route that no page has', '/pages/nowhere/index'],
  ['a route with the name of an object method', '/toString'],
  ['a page whose code does not load', '/pages/help/index'],
])('%s is refused and leaves the pages as they are', async (_, url) => {
  expect(await shell.openPageUrl(url)).toBe(false)
  expect(stack()).toEqual(['home'])
  await shell.openPage(...chat(1)) // the next step works again
  expect(stack()).toEqual(['home', '1'])
})

test('a page gets its query decoded once, and may use the back press', async () => {
  await shell.openPageUrl('/pages/world/chat/index?agentId=a%2520b&status=5%ZZ&msg=hi&other=1', {
    trusted: true,
  })
  const page = shell.topPage()!
  expect(page.options).toEqual({ agentId: 'a%20b', status: '5%ZZ', msg: 'hi' })
  expect(location.hash).toBe('#/pages/world/chat/index?agentId=a%2520b')
  expect(history.state.pages.at(-1)).toBe('/pages/world/chat/index?agentId=a%2520b&status=5%25ZZ')
  let used = true
  page.hooks.back.push(() => used)
  await shell.pressBack()
  expect(shell.topPage()).toBe(page)
  used = false
  await shell.pressBack()
  expect(stack()).toEqual(['home'])
})

test.each<[string, () => unknown]>([
  ['a newer one', () => void askConfirm({ title: 'newer' })],
  ['the back button', () => shell.pressBack()],
  ['leaving the page', () => shell.relaunchPage(entryRoute)],
])('an open question is answered with no by %s', async (_, act) => {
  await shell.openPage(...chat(1))
  const answer = askConfirm({ title: 'sure?' })
  await act()
  openConfirm.value?.answer(true)
  expect(await answer).toBe(false)
})
