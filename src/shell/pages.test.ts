// @vitest-environment happy-dom
import { createApp, watchEffect } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { routeTable } from './routes'
import { askQuestion, openConfirm } from './dialogs'
import { currentLoading, withLoading } from './loading'
import * as shell from './pages'
import { entryRoute, type PageTarget } from './routes'

/**
 * Shared by all tests: each hook run adds an entry such as "1 show", in the order of the calls.
 * Cases empty it again after their own setup, so that only the step under test is compared.
 */
const log: string[] = []
/**
 * A page without an `agentId` goes by the second part of its route, so `pages/help/index` becomes
 * "help".
 */
const nameOf = (page: shell.Page) => page.options.agentId ?? page.route.split('/')[1]

/** Stands in for PageStack: mounts a page as soon as its code is there. */
watchEffect(() => {
  for (const page of shell.pageStack) {
    // The effect runs again whenever the stack changes, so a page already mounted must be skipped,
    // or its hooks would be added twice and log twice.
    if (!page.component || page.mounted) continue
    // Added before `pageMounted`, so that a hook which runs during that call is logged too.
    for (const name of ['show', 'hide', 'unload'] as const)
      page.hooks[name].push(() => log.push(`${nameOf(page)} ${name}`))
    shell.pageMounted(page)
  }
})

const chat = (agentId: number): PageTarget => ['pages/world/chat/index', { agentId }]
const stack = () => shell.pageStack.map(nameOf)

beforeEach(async () => {
  // Nothing really moves; only the `popstate` that `moveInHistory` waits for arrives. Without it,
  // each step back would last until the one-second timer there.
  vi.spyOn(history, 'go').mockImplementation(
    () => void queueMicrotask(() => dispatchEvent(new Event('popstate'))),
  )
  // The stack is module state and outlives a test, so the start happens once. Every route loads an
  // empty component, except one that fails and one that never settles.
  if (!shell.pageStack.length)
    await shell.startPages({
      loaders: {
        ...Object.fromEntries(Object.keys(routeTable).map(route => [route, async () => ({ default: {} })])),
        'pages/help/index': () => Promise.reject(new Error('offline')),
        'pages/Regarding/index': () => new Promise(() => {}),
      },
      resolveLink: url => url,
      onLoadFailure() {},
      askToDiscard: () => undefined,
    })
  // Brings each test back to the entry page alone. The log is emptied afterwards because this step
  // runs hooks of the previous test's pages.
  await shell.relaunchPage(entryRoute)
  log.length = 0
})

// Each row holds a title, the steps, the expected stack from bottom to top and the expected hooks
// in order.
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
    'return below a page, with the others anew',
    async () => {
      for (const n of [1, 2]) await shell.openPage(...chat(n))
      log.length = 0
      // Index 2 is chat 2, the page to return below. Home is renewed while chat 1 covers it, so it
      // logs an unload but no show.
      await shell.returnBelow(shell.pageStack[2], page => (nameOf(page) === 'home' ? 'renew' : 'keep'))
    },
    ['home', '1'],
    ['home unload', '2 hide', '2 unload', '1 show'],
  ],
  [
    'a record that is open already',
    async () => {
      for (const n of [1, 2]) await shell.openPage(...chat(n))
      log.length = 0
      // The same `agentId` with another `agentName` counts as the same record: the open page comes
      // back instead of a third one being added.
      await shell.openPage('pages/world/chat/index', { agentId: 1, agentName: 'other' })
    },
    ['home', '1'],
    ['2 hide', '2 unload', '1 show'],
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
    'two taps on back',
    async () => {
      for (const n of [1, 2]) await shell.openPage(...chat(n))
      log.length = 0
      // Both calls start before either has finished, and together they close one page; closing two
      // would leave home alone.
      await Promise.all([shell.goBack(), shell.goBack()])
    },
    ['home', '1'],
    ['2 hide', '2 unload', '1 show'],
  ],
  [
    'back while the code of another page is still loading',
    async () => {
      await shell.openPage(...chat(1))
      // Not awaited, because this loader never settles. The wait below makes sure that loading has
      // begun before the back step.
      void shell.openPage('pages/Regarding/index')
      await vi.waitUntil(() => shell.pageLoading.value)
      log.length = 0
      await shell.goBack()
    },
    ['home'],
    ['1 hide', '1 unload', 'home show'],
  ],
  [
    'the app goes to the background and returns',
    async () => {
      await shell.openPage(...chat(1))
      log.length = 0
      // Only the top page hears of this; home is covered and logs nothing.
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
  // A refusal resolves to false instead of rejecting. `toString` would be found by a plain
  // property lookup on an object, although no route has that name.
  expect(await shell.openPageUrl(url)).toBe(false)
  expect(stack()).toEqual(['home'])
  await shell.openPage(...chat(1)) // the next step works again
  expect(stack()).toEqual(['home', '1'])
})

test('a page gets its query decoded once, and may use the back press', async () => {
  // Decoding `a%2520b` once gives `a%20b`; a second pass would give "a b". `5%ZZ` is no valid
  // escape and stays as it is, and `other` is dropped.
  await shell.openPageUrl('/pages/world/chat/index?agentId=a%2520b&status=5%ZZ&msg=hi&other=1', {
    trusted: true,
  })
  const page = shell.topPage()!
  expect(page.options).toEqual({ agentId: 'a%20b', status: '5%ZZ', msg: 'hi' })
  // The visible URL carries only `agentId`, while the history state keeps `status` too, escaped as
  // `5%25ZZ` so that it decodes to the same text again. `msg` is in neither.
  expect(location.hash).toBe('#/pages/world/chat/index?agentId=a%2520b')
  expect(history.state.pages.at(-1)).toBe('/pages/world/chat/index?agentId=a%2520b&status=5%25ZZ')
  let used = true
  // The hook reads `used` at each press: true keeps the page open, false lets the press close it.
  page.hooks.back.push(() => used)
  await shell.pressBack()
  expect(shell.topPage()).toBe(page)
  used = false
  await shell.pressBack()
  expect(stack()).toEqual(['home'])
})

test.each<[string, () => unknown]>([
  ['a newer one', () => void askQuestion({ title: 'newer' })],
  ['the back button', () => shell.pressBack()],
  ['leaving the page', () => shell.relaunchPage(entryRoute)],
])('an open question is dismissed by %s', async (_, act) => {
  await shell.openPage(...chat(1))
  const answer = askQuestion({ title: 'sure?' })
  await act()
  // After a newer question this confirms that one, and the first must still end as dismissed. In
  // the other cases no question is open and nothing happens.
  openConfirm.value?.answer(true)
  expect(await answer).toBe('dismissed')
})

test('a page that closes itself later waits while another one covers it', async ({ onTestFinished }) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  await shell.openPage(...chat(1))
  // `runWithContext` makes the provided page available to `inject` without a mounted component.
  const closePage = createApp({}).provide(shell.pageKey, shell.topPage()!).runWithContext(shell.useClosePage)
  closePage({ after: 1500 })
  await shell.openPage(...chat(2))
  // Passes the 1500 ms while chat 2 is on top, so the close falls due but has to wait.
  await vi.advanceTimersByTimeAsync(2000)
  expect(stack()).toEqual(['home', '1', '2'])
  await shell.goBack()
  // Moves no time on, but lets the pending promises run, in which the overdue close takes place.
  await vi.advanceTimersByTimeAsync(0)
  expect(stack()).toEqual(['home'])
})

test('a page that was hidden for half an hour refreshes only once', async () => {
  await shell.openPage(...chat(1))
  const refresh = vi.fn()
  shell.topPage()!.hooks.refresh.push(refresh)
  shell.setForeground(false)
  // The clock jumps 31 minutes between hiding and returning, just past the half hour.
  const now = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 31 * 60_000)
  shell.setForeground(true)
  now.mockRestore()
  expect(refresh).toHaveBeenCalledOnce()
})

test('the loading mask stays until the last task of its page has settled', async () => {
  let finish = () => {}
  // `finish` is set at once, as a promise runs its executor synchronously. Both tasks belong to
  // home, and the failing one may remove only itself.
  const slow = withLoading('slow', new Promise<void>(resolve => (finish = resolve)))
  await expect(withLoading('failing', Promise.reject(new Error()))).rejects.toThrow()
  await shell.openPage(...chat(1))
  // The task is still running, but it belongs to home, so chat 1 shows no mask until home is on
  // top again.
  expect(currentLoading.value).toBeUndefined()
  await shell.goBack()
  expect(currentLoading.value?.title).toBe('slow')
  finish()
  await slow
  expect(currentLoading.value).toBeUndefined()
})
