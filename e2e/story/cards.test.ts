/*
 * Renders story text and card trees in a harness without the rest of the app, and checks what
 * reaches the DOM, the computed styles and the network. The small builders make tree nodes, and
 * openCards mounts them with one approved and one pending picture, then waits for the article. Its
 * events function reads the output element, in which the harness shows what the component reports.
 * Many inputs are hostile or out of range on purpose, so the expected values are the limits that
 * the renderer keeps.
 */
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openApp } from '../support'
import { harness } from '../support/harness'

const assets = [
  { ref: 'map', objectPath: 'photos/snow.svg', auditStatus: 'approved' },
  { ref: 'pending', objectPath: 'photos/cake.svg', auditStatus: 'pending' },
]
/**
 * The extra fields let a test add a tap, or properties that the renderer has to ignore.
 */
const text = (text: string, more = {}) => ({ type: 'text', text, ...more })
const card = (...children: object[]) => ({ type: 'card', pad: 'md', children })
const board = (ref: string, ...children: object[]) => ({
  type: 'board',
  ratio: '16:9',
  bg: { ref },
  children,
})

/**
 * prepare gets the page before the app is opened in it, so a listener set there also hears the
 * first requests.
 */
async function openCards(props: object, prepare?: (page: Page) => Promise<unknown>) {
  const { page } = await openApp(harness('Cards', { assets, ...props }, { prepare }))
  const article = page.getByRole('article')
  await article.waitFor()
  return { page, article, events: () => page.locator('output').textContent() }
}

test('a hostile story fetches only its approved picture and adds no markup', async () => {
  // The same address is tried in each place that could load it: text, theme variables, picture
  // references, values, positions and icons. One variable spells "url" with a CSS escape, and one
  // uses image-set instead.
  const evil = 'https://evil.test/a.png'
  const html = `<img src="${evil}" onerror="alert(1)">`
  const pictures: string[] = []
  const { page, article } = await openCards(
    {
      text: `${html} <Clue><Title>&lt;b&gt;costs $5</Title></Clue>`,
      themeVars: {
        '--spn-ink': `#000; background: url(${evil})`,
        '--spn-card-bg': `linear-gradient(red, red), u\\72l(${evil})`,
        '--spn-bar-fill': 'linear-gradient(red, red), image-set(evil 1x)',
        '--spn-card-img': `url(${evil})`,
        '--spn-card-image': `ref:${evil}`,
        '--spn-sheet': 'ref:pending',
        '--spn-sheet-grid': '1x1',
        '--spn-card-cell': '0,0',
        background: `url(${evil})`,
      },
      trees: [
        card(
          text(html, { innerHTML: html, style: `background: url(${evil})` }),
          { type: 'kv', label: html, value: { html } },
          { type: 'bar', value: `1%; background: url(${evil})` },
          ...[evil, `avatar:${evil}`, 'cover', 'pending'].map(ref => ({ type: 'image', ref })),
        ),
        board(evil),
        { ...card(board(evil, { type: 'pin', x: `url(${evil})`, y: 0, icon: html })), skin: 'x evil' },
        { ...board('map'), tone: 'x evil' },
      ],
    },
    async page =>
      page.on('request', request => request.resourceType() === 'image' && pictures.push(request.url())),
  )
  // A request that starts late would be missed if the list were checked before the network is
  // quiet.
  await page.waitForLoadState('networkidle')

  // Pictures under /static/ are left out of the comparison. Of the rest, only the approved one for
  // the map may be fetched, so cake.svg, which is still pending, must be absent.
  expect(pictures.filter(url => !url.includes('/static/'))).toEqual([expect.stringContaining('snow.svg')])
  // The one match is the approved picture. An element made from the text, a class taken from a
  // skin or tone, or a style with the address would raise the count.
  expect(await article.locator('img, b, .evil, [style*=evil]').count()).toBe(1)
  // The markup shows as plain text in four places: the story text, the text node, the label of the
  // kv and the icon of the pin.
  expect(await article.getByText(html, { exact: true }).count()).toBe(4)
  // The entities stay as written instead of turning into a tag, and "$5" is not taken for a group
  // of a replacement pattern.
  expect(await article.getByText('&lt;b&gt;costs $5').count()).toBe(1)
})

test("a theme's lengths, shadow and sheet cell reach the card", async () => {
  const { article } = await openCards({
    trees: [card(text('rain'))],
    themeVars: {
      '--spn-pad-md': '50rpx',
      '--spn-card-shadow': '0 -25rpx 0 #000',
      '--spn-card-blur': '25rpx',
      '--spn-sheet': 'ref:map',
      '--spn-sheet-grid': '2x3',
      '--spn-card-cell': '1,1',
    },
  })
  const style = await article.locator('.spn-card').evaluate(card => {
    const { padding, boxShadow, backdropFilter, background } = getComputedStyle(card)
    return { padding, boxShadow, backdropFilter, background }
  })
  // The screen is 390 px wide and counts as 750rpx, so 50rpx become 26px and 25rpx become 13px.
  // The sheet has 2 rows and 3 columns, hence the size of 300% by 200%. Cells count from 0, so
  // "1,1" is the middle column at 50% and the last row at 100%.
  expect(style).toEqual({
    padding: '26px',
    boxShadow: 'rgb(0, 0, 0) 0px -13px 0px 0px',
    backdropFilter: 'blur(13px)',
    background: expect.stringMatching(/snow\.svg.* 50% 100% \/ 300% 200%/),
  })
})

test('huge lengths, shadows and rows stay near their card', async () => {
  // Each value here is far beyond a usable size, and the row of 60 texts would be much wider than
  // the screen if it did not wrap or shrink.
  const { article } = await openCards({
    trees: [card(text('rain')), { type: 'row', gap: 'lg', children: Array(60).fill(text('wide')) }],
    themeVars: {
      '--spn-card-shadow': '0 0 0 999rem #000',
      '--spn-pad-md': '9999px',
      '--spn-font-md': '9999%',
    },
  })
  // 390 is the width of the screen, so nothing can be scrolled sideways.
  expect(await article.evaluate(article => article.scrollWidth)).toBe(390)
  const shown = article.locator('.spn-card')
  expect((await shown.boundingBox())!.height).toBeLessThan(300)
  // The computed shadow ends with its spread, which is cut from 999rem to 32px.
  expect(await shown.evaluate(card => getComputedStyle(card).boxShadow)).toMatch(/ 32px$/)
})

test('a number is not broken beside a long name', async () => {
  const { article } = await openCards({ text: `<Status><A>${'long name '.repeat(15)}</A><B>72</B></Status>` })
  // Less than 30 px of height means that the number stands on one line, although the long name
  // presses on its column.
  expect((await article.getByText('72').boundingBox())!.height).toBeLessThan(30)
})

test('a map places its items, and a pin under the fog opens and closes a slot', async () => {
  const { page, article, events } = await openCards({
    trees: [
      board(
        'map',
        {
          type: 'pin',
          id: 'a',
          x: 30,
          y: 20,
          label: 'Lighthouse',
          tap: { type: 'reveal', targetId: 'note' },
        },
        { type: 'pin', id: 'b', x: 60, y: 90 },
        { type: 'link', from: 'a', to: 'b' },
        { type: 'zone', x: 50, y: 50, w: 100, h: 100, shade: 'strong' },
        {
          type: 'slot',
          id: 'note',
          x: 100,
          y: 100,
          w: 40,
          anchor: 'br',
          child: {
            ...card(text('Locked'), text('Knock', { tap: { type: 'input', text: 'I knock' } })),
            tap: { type: 'input', text: 'card' },
          },
        },
      ),
    ],
  })
  // Measured once and handed to the browser as an argument, because a function passed to evaluate
  // cannot see the variables of the test.
  const map = (await article.locator('.spn-board').boundingBox())!
  /** Left, top, right and bottom in percent of the map. */
  const edges = (part: Locator) =>
    part.evaluate((element, map) => {
      const { left, top, right, bottom } = element.getBoundingClientRect()
      // Rounded to whole percents, so fractions of a pixel do not matter.
      const x = (value: number) => Math.round(((value - map.x) / map.width) * 100)
      const y = (value: number) => Math.round(((value - map.y) / map.height) * 100)
      return [x(left), y(top), x(right), y(bottom)]
    }, map)
  // The link runs from the point of pin a at 30,20 to that of pin b at 60,90.
  expect(await edges(article.locator('line'))).toEqual([30, 20, 60, 90])
  // A zone is placed by its centre: 50 less half of 100 gives 0. It thus covers the whole map, and
  // the tap on the pin below has to get through it.
  expect(await edges(article.locator('.spn-zone'))).toEqual([0, 0, 100, 100])

  const pin = page.getByRole('button', { name: 'Lighthouse' })
  const slot = article.locator('.spn-slot')
  expect(await slot.count()).toBe(0)
  await pin.tap()
  // The anchor "br" puts the slot's bottom right corner at 100,100, so a width of 40 starts at 60.
  // The top depends on the content.
  expect(await edges(slot)).toEqual([60, expect.any(Number), 100, 100])
  await page.getByText('Locked').tap()
  await page.getByRole('button', { name: 'Knock', exact: true }).tap()
  // The card around this text has a tap of its own. The output must hold just the inner text, so
  // one tap does not count for both.
  await expect.poll(events).toBe('I knock')
  // The keyboard works like a tap, and a second use of the same pin removes the slot.
  await pin.press('Enter')
  await slot.waitFor({ state: 'detached' })
})

test('meters are clamped, and a tree that binding breaks is reported instead of drawn', async () => {
  // 150 is cut to 100%, and a value that is no number counts as 0%. For the dots, 3.5 is rounded
  // down to 3 and the maximum of 30 is cut to 20. The "$1" has no value here, which leaves the
  // slot without a child.
  const { page, article, events } = await openCards({
    trees: [
      card(
        { type: 'bar', value: 150 },
        { type: 'bar', value: 'high' },
        { type: 'dots', value: 3.5, max: 30 },
      ),
      board('map', { type: 'slot', x: 0, y: 0, w: 10, child: text('$1') }),
    ],
  })
  for (const name of ['100%', '0%', '3 / 20']) await page.getByRole('img', { name, exact: true }).waitFor()
  expect(await article.locator('.lit').count()).toBe(3)
  // One panel for two trees: the broken board is left out, while the card beside it is still
  // drawn.
  expect(await article.locator('.story-panel').count()).toBe(1)
  await expect.poll(events).toBe('Slot child is required')
})
