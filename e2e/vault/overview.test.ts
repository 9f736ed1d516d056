import { readFile } from 'node:fs/promises'
import jsQR from 'jsqr'
import { PNG } from 'pngjs'
import { expect, test } from 'vitest'
import { pinsOf } from '../../service/routes/pin'
import { samplePhoto } from '../../service/vault/pictures'
import { vaultOf } from '../../service/vault/store'
import {
  bodiesOf,
  button,
  dialog,
  fingerOn,
  hold,
  holdRequests,
  requestsTo,
  setHidden,
  skipTime,
  tapFor,
  topPage,
} from '../support'
import { card, cardNames, openVault, pickPhotos, storedItem } from './support'

test('the introduction shows once, and amounts stay masked until the eye is tapped', async () => {
  const { page } = await openVault('overview/index', { storage: { dollVaultIntroSeenV1: '' } })
  await dialog(page, '认识娃物库').waitFor()
  await page.goBack()
  await card(page, '月见').getByText('¥****').waitFor()
  expect(await topPage(page).innerText()).not.toMatch(/¥\d/)
  await button(page, '显示金额').click()
  await button(page, '待付 9 ¥5485').waitFor()

  await page.reload()
  await card(page, '月见').getByText('¥5,757').waitFor()
  expect(await page.getByRole('dialog').count()).toBe(0)
})

test('a tap opens an item, a double tap pins it, and a refused pin is undone', async () => {
  const { page, service } = await openVault('overview/index?view=list')
  await card(page, '绯').getByText('星月工坊').dblclick()
  await expect.poll(() => pinsOf(service).vault_item).toEqual(['8003'])
  expect((await cardNames(page))[0]).toBe('绯')

  service.next('PUT /app/pin', { code: 500 })
  await tapFor(button(page, '取消置顶'), '操作失败')
  expect((await cardNames(page))[0]).toBe('绯')
  expect(page.url()).toContain('overview')

  await button(page, '冬夜礼裙').click()
  await page.getByRole('heading', { name: '冬夜礼裙' }).waitFor()
})

test('a hold edits the status and the category, and the countdown follows', async () => {
  const { page, service } = await openVault('overview/index?view=list')
  const dress = card(page, '冬夜礼裙')
  const sheet = dialog(page, '快捷编辑「冬夜礼裙」')
  await hold(dress, sheet)
  await button(sheet, '已拥有').click()
  await dress.getByText('还剩 2 天').waitFor({ state: 'detached' })

  await button(sheet, '待补邮').click()
  await button(dialog(page, '最晚期限'), '取消').click()
  await button(sheet, '待补邮').click()
  await button(dialog(page, '最晚期限'), '完成').click()
  await dress.getByText('还剩 2 天').waitFor() // the former deadline was offered
  expect(bodiesOf(service, 'PUT /vault/items/{id}/status')).toEqual([
    { status: 'own', etaDate: '' },
    { status: 'post', etaDate: expect.stringMatching(/^\d{4}-\d\d-\d\d$/) },
  ])

  service.next('PUT /vault/items/{id}/category', { code: 500 })
  await tapFor(button(sheet, '头发'), '保存失败')
  await dress.getByText('娃衣').waitFor()
  await button(sheet, '道具').click()
  await expect.poll(() => storedItem(service, '冬夜礼裙').category).toBe('道具')
})

test('deleting the chosen category moves its items and lifts the filter', async () => {
  const { page, service } = await openVault('overview/index')
  await button(page, '筛选').click()
  await button(page, '道具 2').click()
  await expect.poll(() => cardNames(page)).toEqual(['复古旅行箱', '雾蓝娃包'])
  const sheet = dialog(page, '管理自定义分类')
  await hold(button(page, '道具 2'), sheet)
  await sheet.getByRole('textbox').fill('娃衣')
  await tapFor(button(sheet, '保存'), '该分类已存在')
  await button(sheet, '取消').click()
  await button(sheet, '删除 道具').click()
  await page.getByText('它下面的 2 件娃物').waitFor()
  await button(page, '删除').click()
  await button(sheet, '完成').click()
  await button(page, '其他 4').waitFor()
  await card(page, '月见').waitFor()
  expect(storedItem(service, '复古旅行箱').category).toBe('其他')
})

test('a cover that only this device has is uploaded, and one that was removed elsewhere does not come back', async () => {
  const image = 'vault/cover.jpg'
  const { page, service } = await openVault('overview/index', {
    storage: { 'vaultCoverImage:1001': image },
  })
  const { covers } = vaultOf(service)
  await expect.poll(() => covers).toEqual({ 0: image })
  const reload = async () => {
    const synced = page.waitForResponse(/vault\/covers/)
    await page.reload()
    await synced
    await card(page, '月见').waitFor()
  }
  await reload()
  delete covers[0]
  await reload()
  await expect.poll(() => page.evaluate(() => localStorage['vaultCoverImage:1001'])).toBeUndefined()
  expect(covers).toEqual({})
})

test("a doll's vault is a second page with its own cover and lists", async () => {
  const { page, service } = await openVault('overview/index')
  await button(card(page, '松烟'), '娃物').click()
  await page.getByText('砚 · 白肌 · 5 件娃物归属于 TA').waitFor()
  const top = topPage(page)
  await button(top, '娃物库封面').click({ position: { x: 195, y: 100 } })
  await button(page, '设置背景').click()
  await pickPhotos(page, 40)
  await expect.poll(() => Object.keys(vaultOf(service).covers)).toEqual(['8002'])

  const reset = async (toast: string) => {
    await button(page, '设置背景').click()
    await button(page, '使用娃物库背景').click()
    await tapFor(button(page, '确认'), toast)
  }
  service.next('PUT /vault/cover', { code: 500 })
  await reset('操作失败')
  await button(top, '娃物库封面').locator('img').waitFor()
  await reset('已使用娃物库背景')
  expect(vaultOf(service).covers).toEqual({})

  await button(top, /^待付/).click()
  await page.getByText('共 3 笔未付').waitFor()
  await page.goBack()
  await top.getByRole('heading', { name: '松烟 · 娃物' }).waitFor()
  await page.goBack()
  await top.getByRole('tab', { name: '我有 25' }).waitFor()
})

test('a failed load can be retried, a pull reloads, and only nearby pictures are signed', async () => {
  const { page, service } = await openVault('overview/index', {
    async prepare(page, service) {
      const images = (id: number) => [samplePhoto('dress', String(100_000 + id))]
      vaultOf(service).items = Array.from({ length: 80 }, (_, n) => ({
        id: n + 1,
        name: `裙${n + 1}`,
        status: 'own',
        images: images(n),
      }))
      await page.route('**/vault/items', route => route.abort())
    },
  })
  await button(topPage(page), '重试').waitFor()
  await page.unroute('**/vault/items')
  await button(topPage(page), '重试').click()
  await card(page, '裙1').locator('img').waitFor()
  const signed = bodiesOf(service, 'POST /vault/image/sign') as { paths: string[] }[]
  expect(signed[0].paths).toHaveLength(12)
  expect(signed.flatMap(({ paths }) => paths).length).toBeLessThanOrEqual(24)

  vaultOf(service).items[0].name = '新名字'
  const touch = await fingerOn(page)
  await touch('touchStart', { x: 195, y: 330 })
  for (let y = 350; y <= 650; y += 50) await touch('touchMove', { x: 195, y })
  await touch('touchEnd')
  await card(page, '新名字').waitFor()

  await topPage(page)
    .locator('.page-scroll')
    .evaluate(area => area.scrollTo(0, area.scrollHeight))
  await card(page, '裙80').waitFor({ state: 'attached' })
  expect((await page.getByRole('tab', { name: '我有' }).boundingBox())!.y).toBeLessThan(40)

  await button(page, '按时间').click()
  await expect.poll(async () => (await card(page, '新名字').boundingBox())!.y).toBeGreaterThan(0)
})

test('the cards wait for no details, which load once, and a change shows at once', async () => {
  let release = () => {}
  const { page, service } = await openVault('overview/index', {
    async prepare(page, service) {
      vaultOf(service).items = Array.from({ length: 40 }, (_, n) => ({
        id: n + 1,
        name: `裙${n + 1}`,
        status: 'own',
        makeup: [{ fullFen: 100 }],
      }))
      release = await holdRequests(page, '**/vault/items/*')
    },
  })
  const detailCount = () => bodiesOf(service, 'GET /vault/items/{id}').length
  await card(page, '裙1').waitFor()
  await button(page, '显示金额').click()
  await button(page, '待付 —').waitFor()
  expect(detailCount()).toBe(0)
  release()
  await topPage(page).getByText('¥40', { exact: true }).waitFor()
  expect(detailCount()).toBe(40)

  await button(card(page, '裙1'), '裙1').click()
  await button(topPage(page), '更多').click()
  await page.route('**/vault/items', route =>
    route.request().method() === 'GET' ? undefined : route.continue(),
  )
  await page.getByRole('menuitem', { name: '删除' }).click()
  await button(page.getByRole('dialog'), '删除').click()
  await card(page, '裙2').waitFor()
  expect(await card(page, '裙1').count()).toBe(0)
  expect(detailCount()).toBe(41) // the item page's own
  await page.unroute('**/vault/items')
  await button(page, '新增娃物').click()
  await page.getByRole('textbox', { name: '名称' }).fill('新裙')
  await button(page, '保存').click()
  await card(page, '新裙').waitFor()

  vaultOf(service).items.find(({ id }) => id === 2)!.makeup = [{ fullFen: 900 }] // on another device
  await button(card(page, '裙2'), '裙2').click()
  await page.getByRole('region', { name: '妆史' }).waitFor()
  await button(topPage(page), '返回').click()
  await card(page, '裙2').getByText('¥9', { exact: true }).waitFor()
})

test('after a return to the app, a large vault reads the details in view anew, and all of them only after a while', async () => {
  const { page, service } = await openVault('overview/index', {
    async prepare(_, service) {
      vaultOf(service).items = Array.from({ length: 100 }, (_, n) => ({
        id: n + 1,
        name: `裙${n + 1}`,
        status: 'own',
        makeup: [{ fullFen: 100 }],
      }))
    },
  })
  const detailCount = () => requestsTo(service, 'GET /vault/items/{id}').length
  async function comeBackAfter(ms: number) {
    await setHidden(page, true)
    await skipTime(page, ms)
    await setHidden(page, false)
  }
  await button(page, '显示金额').click()
  await topPage(page).getByText('¥100', { exact: true }).waitFor()
  expect(detailCount()).toBe(100)

  for (const index of [0, 99]) vaultOf(service).items[index].makeup = [{ fullFen: 900 }]
  await comeBackAfter(90_000)
  await topPage(page).getByText('¥108', { exact: true }).waitFor()
  expect(detailCount()).toBeLessThan(150)
  await comeBackAfter(180_000)
  await topPage(page).getByText('¥116', { exact: true }).waitFor()
})

test('the poster works without a link, and carries its QR code once the link has arrived', async () => {
  const { page, service } = await openVault('overview/index')
  const sheet = dialog(page, '分享娃柜')
  async function save(label: string) {
    const [download] = await Promise.all([page.waitForEvent('download'), button(sheet, label).click()])
    const { data, width, height } = PNG.sync.read(await readFile(await download.path()))
    return { height: (height * 340) / width, link: jsQR(new Uint8ClampedArray(data), width, height)?.data }
  }

  await card(page, '月见').waitFor()
  service.next('POST /app/share/vault', { code: 500 })
  await tapFor(button(page, '分享娃柜'), '分享链接生成失败，仍可保存图片')
  expect(await save('保存长图')).toEqual({ height: 866, link: undefined })
  await button(sheet, '取消').click()

  const release = await holdRequests(page, '**/app/share/vault')
  await button(page, '分享娃柜').click()
  await sheet.getByRole('radio', { name: '短图' }).click()
  const preview = sheet.getByRole('img', { name: '分享娃柜' })
  const first = await preview.getAttribute('src')
  release()
  await expect.poll(() => preview.getAttribute('src')).not.toBe(first)
  expect(await save('保存短图')).toEqual({
    height: 374,
    link: expect.stringContaining('vault/overview/index'),
  })
})
