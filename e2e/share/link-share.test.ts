import { readFile } from 'node:fs/promises'
import jsQR from 'jsqr'
import type { Page } from 'playwright-core'
import { PNG } from 'pngjs'
import { expect, test } from 'vitest'
import type { LocalService } from '../../service'
import { vaultOf } from '../../service/vault/store'
import type { LinkShareProps } from '../../src/features/share/link-share'
import { button, openApp, tapFor } from '../support'
import type { AppOptions } from '../support/app'
import { harness } from '../support/harness'

const shareCalls = (service: LocalService) => service.log.filter(({ route }) => route.includes('/app/share/'))
const clipboard = (page: Page) => page.evaluate(() => navigator.clipboard.readText())

async function openSheet(props: LinkShareProps, options: AppOptions = {}) {
  const app = await openApp(
    harness('LinkShare', props, {
      ...options,
      context: { permissions: ['clipboard-read', 'clipboard-write'] },
      async prepare(page, service) {
        vaultOf(service).items = [{ ...vaultOf(service).items[0], id: 7, name: '冬夜礼裙' }]
        await options.prepare?.(page, service)
      },
    }),
  )
  await button(app.page, 'share').click()
  return app
}

test.each([
  ['story', { storyId: '5005' }, '快来玩「寄存一杯咖啡」这段剧情吧！', 'pages/world/story/detail/index'],
  ['plan', { planId: '5001' }, '「月下书房」这条企划，一起来看看！', 'diyVudPage/avatar/plan-detail'],
  ['item', { itemId: '6001' }, '「长卷发 · 亚麻」这件娃物，看看合不合适？', 'diyVudPage/avatar/item-detail'],
  ['vaultItem', { itemId: '7' }, '「冬夜礼裙」——我柜子里的这一件', 'pages/world/vault/item/index'],
  ['adopt', { agentId: '2002' }, '来领养「夜行灯」，带 TA 回你的娃屋', 'pages/world/detail/index'],
] as const)('the %s link is requested once and leads to its page', async (shareType, sent, title, route) => {
  const [id] = Object.values(sent)
  const { page, service } = await openSheet({ shareType, targetId: ` ${id} ` }, { theme: 'night' })
  await page.getByRole('heading', { name: title }).waitFor()
  await button(page, '取消').click()
  await button(page, 'share').click()
  await tapFor(button(page, '复制链接'), '链接已复制')
  expect(await clipboard(page)).toBe(`http://localhost:${service.port}/#/${route}?id=${id}`)
  expect(shareCalls(service).map(({ body }) => body)).toEqual([{ theme: 'night', ...sent }])
})

test('a ready link needs no request; the invitation draws its own poster; a browser has no WeChat', async () => {
  const { page, service } = await openSheet({ shareType: 'invite', link: 'https://quenvale.test/i/K7' })
  await tapFor(button(page, '微信'), '未安装该应用')
  await button(page, '保存图片').click()
  await page.getByText('own posters: 1').waitFor()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  expect(shareCalls(service)).toEqual([])
})

test('a foster sheet without its link says so', async () => {
  const { page } = await openSheet({ shareType: 'foster', title: '月见' })
  await page.getByRole('heading', { name: '「月见」想被你寄养，来娃屋接住 TA' }).waitFor()
  await page.getByText('分享链接生成失败，请稍后再试').waitFor()
})

test('a failed link is requested again by the next action, and another target gets its own', async () => {
  const { page, service } = await openSheet(
    { shareType: 'adopt', targetId: 2002 },
    { prepare: async (_, service) => service.next('POST /app/share/agent', { code: 500, msg: '服务忙' }) },
  )
  await page.getByRole('dialog').getByText('分享链接生成失败').waitFor()
  await tapFor(button(page, '复制链接'), '链接已复制')
  await button(page, '关闭').click()

  service.next('POST /app/share/agent', { delay: 500 })
  await page.getByRole('textbox').fill('2001')
  await button(page, 'share').click()
  await button(page, '复制链接').click()
  await expect.poll(() => clipboard(page)).toMatch(/id=2001$/)
  expect(shareCalls(service)).toHaveLength(3)
})

test('the phone’s apps get the card; a cancel says nothing, a failure is told, a success closes', async () => {
  const { page, service } = await openSheet(
    { shareType: 'adopt', targetId: 2002, subtitle: '只在凌晨说话' },
    { phone: 'android' },
  )
  await button(page, 'QQ').click()
  await button(page.getByRole('dialog', { name: '模拟手机' }), '取消').click()
  await page.getByRole('dialog', { name: '模拟手机' }).waitFor({ state: 'detached' })
  expect(await page.locator('.app-toast', { hasText: /分享失败|已分享|未安装/ }).count()).toBe(0)

  for (const answer of ['missing', 'fail', 'send']) service.phone.next('share.send', answer)
  await tapFor(button(page, '微博'), '未安装该应用')
  await tapFor(button(page, '微信'), '分享失败')
  await tapFor(button(page, '朋友圈'), '已分享')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  expect(service.phone.prompts.map(({ details }) => details)).toMatchObject([
    { app: 'QQ' },
    { app: 'Weibo' },
    { app: 'WeChat', scene: 'WXSceneSession' },
    {
      scene: 'WXSceneTimeline',
      href: expect.stringMatching(/world\/detail\/index\?id=2002$/),
      title: '来领养「夜行灯」，带 TA 回你的娃屋',
      summary: '只在凌晨说话',
      picture: 'image/jpeg 120 × 120',
    },
  ])
})

const vaultItem = { shareType: 'vaultItem', targetId: 7, allowImage: true } as const

function plainPicture(color: number[]) {
  const png = new PNG({ width: 30, height: 60 })
  for (let at = 0; at < png.data.length; at += 4) png.data.set([...color, 255], at)
  return PNG.sync.write(png)
}

test.each([
  ['a cover from another origin', 'day', 200, ['008000']],
  ['stripes for a cover that fails', 'night', 404, ['1b222f', '222a39']],
] as const)('the saved poster has %s and a readable QR code', async (_, theme, status, coverColors) => {
  const cover = 'https://pictures.test/dress.png'
  const headers = { 'Access-Control-Allow-Origin': '*' }
  const { page, service } = await openSheet(
    { ...vaultItem, cover },
    {
      theme,
      prepare: page =>
        page.route(cover, route => route.fulfill({ status, headers, body: plainPicture([0, 128, 0]) })),
    },
  )
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    tapFor(button(page, '图片'), '分享图已存到相册'),
  ])
  const { width, height, data } = PNG.sync.read(await readFile(await download.path()))

  expect([width, height]).toEqual([1020, 1356])
  expect(jsQR(new Uint8ClampedArray(data), width, height)?.data).toBe(
    `http://localhost:${service.port}/#/pages/world/vault/item/index?id=7`,
  )
  const row = Array.from({ length: 900 }, (_, x) => 4 * (500 * width + 60 + x)).map(at =>
    data.toString('hex', at, at + 3),
  )
  expect(row).toEqual(expect.arrayContaining([...coverColors]))
  await page.getByRole('dialog').waitFor({ state: 'detached' })
})

test('a poster that comes out empty is reported as failed', async () => {
  const { page } = await openSheet(vaultItem, {
    prepare: page =>
      page.addInitScript(
        `for (const name of ['fill', 'stroke', 'fillText', 'drawImage']) CanvasRenderingContext2D.prototype[name] = () => {}`,
      ),
  })
  await tapFor(button(page, '图片'), '分享图生成失败')
  expect(await page.getByRole('dialog').isVisible()).toBe(true)
})
