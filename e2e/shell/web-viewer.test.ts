/*
 * Opens outside sites in the app's web viewer and checks how to leave it, what a framed page can
 * reach, which URLs it takes and whether a long host stays readable. showSite answers for the
 * outside host with generated pages, opens the viewer from the help page and returns the frame
 * that the tests then work in.
 */
import { expect, test } from 'vitest'
import { openApp, topPage } from '../support'
import type { Opened } from '../support/app'
import { topRoute } from './support'

/** Shows an outside site, whose pages are given by path, in the web viewer. */
async function showSite({ page, go }: Opened, html: (path: string) => string) {
  // The route belongs to the context, not to the page, so the popup that a test opens gets its
  // page here too. Splitting at "localhost" leaves the path with its query, here "/?lang=a%20b".
  await page
    .context()
    .route('http://outside.localhost/**', route =>
      route.fulfill({ contentType: 'text/html', body: html(route.request().url().split('localhost')[1]) }),
    )
  await topPage(page).getByText('帮助与反馈').waitFor()
  // encodeURIComponent turns "%20" into "%2520", so the frame shows "a%20b" only if the address is
  // decoded exactly once on its way.
  await go('/pages/webview/index?url=' + encodeURIComponent('http://outside.localhost/?lang=a%20b'))
  return page.frameLocator('iframe')
}

test.each([
  ['with', ''],
  ['without', 'Object.defineProperty(window, "navigation", { value: undefined })'],
])('one tap leaves the viewer after links were followed, %s the Navigation API', async (_, script) => {
  // An init script runs before the page's own scripts, so the app finds the Navigation API already
  // missing in the second case.
  const app = await openApp({ link: '/pages/help/index', prepare: page => page.addInitScript(script + ';') })
  const { page } = app
  const frame = await showSite(
    app,
    path => `<h1>${path}</h1><a href="/${path.length + 1000}${path}">next</a>`,
  )
  await frame.getByText('/?lang=a%20b').waitFor()
  await topPage(page).getByRole('heading', { name: 'outside.localhost' }).waitFor()
  // The wait for the popup starts before the click, or the event could pass unnoticed.
  const [opened] = await Promise.all([
    page.waitForEvent('popup'),
    topPage(page).getByRole('button', { name: '在浏览器中打开' }).click(),
  ])
  await opened.waitForURL('http://outside.localhost/?lang=a%20b')
  await opened.close()
  // The first path has 12 characters, so its link leads to "/1012" plus that path. This has 17
  // characters, which gives "/1017" for the next one.
  for (const path of ['/1012/', '/1017/']) {
    await frame.getByText('next').click()
    await frame.getByText(path).waitFor()
  }
  // The two followed links have added entries to the history that frame and app share, yet one tap
  // must pass them all.
  await topPage(page).getByRole('button', { name: '返回' }).click()
  await expect.poll(topRoute(page)).toBe('pages/help/index')
  await expect.poll(() => page.url()).toContain('pages/help/index')
  // One more step back must reach the home page, which shows that no entry of the frame is left in
  // between.
  await page.evaluate(() => history.back())
  await expect.poll(topRoute(page)).toBe('pages/home/index/index')
})

test("a frame that moves to the app's origin cannot read the login", async () => {
  const app = await openApp({ route: '/pages/help/index' })
  const upload = `http://localhost:${app.service.port}/upload.html`
  // Reading top.localStorage throws when the browser keeps the frame apart from the app. Otherwise
  // the frame would show the token, and the wait for "blocked" would time out.
  const body =
    '<body><script>try { document.write(top.localStorage.token) } catch { document.write("blocked") }</script>'
  await app.page.route(upload, route => route.fulfill({ contentType: 'text/html', body }))
  const frame = await showSite(app, () => `<script>location = '${upload}'</script>`)
  await frame.getByText('blocked').waitFor()
})

test('a link from outside shows a web page, and no other kind of URL', async () => {
  const { page, followLink } = await openApp({ link: '/pages/webview/index?url=https%3A%2F%2Foutside.test' })
  const frame = topPage(page).locator('iframe')
  await expect.poll(() => frame.getAttribute('src')).toBe('https://outside.test/')
  await followLink('/pages/webview/index?url=javascript%3Aalert(1)')
  await topPage(page).getByText('暂无数据').waitFor()
  // The text for no data could also stand beside a frame, so the count proves that the javascript:
  // URL got none.
  expect(await frame.count()).toBe(0)
})

test('the end of a long host, which tells whose page it is, stays in sight', async () => {
  const host = 'quenvale.com-account-verification-center-2026.outside.test:8080'
  const { page } = await openApp({
    link: `/pages/webview/index?url=https%3A%2F%2F${host}`,
    context: { viewport: { width: 320, height: 568 } },
  })
  // Compares the text's own rectangle with the heading's box, because text that is cut off reaches
  // beyond that box. A host that wraps inside it passes as well.
  const isEndInSight = (heading: Element) => {
    const range = document.createRange()
    range.selectNodeContents(heading)
    const [text, box] = [range.getBoundingClientRect(), heading.getBoundingClientRect()]
    return text.right <= box.right && text.bottom <= box.bottom
  }
  expect(await topPage(page).getByRole('heading', { name: host }).evaluate(isEndInSight)).toBe(true)
})
