import type { Page } from 'playwright-core'
import { PNG } from 'pngjs'
import { expect, test } from 'vitest'
import { vaultOf } from '../../service/vault/store'
import {
  bodiesOf,
  button,
  dialog,
  expectToast,
  hold,
  pickFromAlbum,
  requestsTo,
  tapFor,
  topPage,
} from '../support'
import { heicFile } from '../support/pictures'
import { openVault, photo, pickPhotos, storedItem } from './support'

const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true })
const toggle = (page: Page, name: string) => page.getByRole('switch', { name }).click()
const save = (page: Page, toast: string) => tapFor(button(topPage(page), '保存'), toast)

test('a new item is checked, survives a failed save and is added once, in whole fen and without invented dates', async () => {
  const { page, service } = await openVault('item-form/index')
  await save(page, '请填写名称')
  await field(page, '名称').fill(' 星月裙 ')
  await button(page, '娃衣').click()
  await button(page, /^归属娃娃/).click()
  for (const name of ['月见', '绯']) await page.getByRole('menuitemcheckbox', { name }).click()
  await button(page, '完成').click()
  await button(page, '归属娃娃 月见 +1').waitFor()

  await button(page, /^状态/).click()
  await page.getByRole('menuitemradio', { name: '待补尾' }).click()
  await button(dialog(page, '最晚期限'), '取消').click()
  await save(page, '请先设置补邮/补尾的最晚期限')
  await button(dialog(page, '最晚期限'), '完成').click()

  await field(page, '定金').pressSequentially('0300.5x67')
  expect(await field(page, '定金').inputValue()).toBe('300.56')
  await button(page, '定金 未付').click()
  await field(page, '尾款').fill('0.29')
  await page.getByText('合计 · 已付 ¥300.56 ¥300.85').waitFor()
  await toggle(page, '制作')

  service.next('POST /vault/items', { code: 500 })
  await save(page, '保存失败')
  await button(page, '保存').dblclick()
  await field(page, '名称').waitFor({ state: 'detached' })
  expect(vaultOf(service).items.filter(({ name }) => name === '星月裙')).toMatchObject([
    {
      category: '娃衣',
      status: 'tail',
      etaDate: expect.stringMatching(/^\d{4}\/\d\d\/\d\d$/),
      dollIds: [8001, 8003],
      buyDate: '',
      payMethod: '转账',
      depositFen: 30056,
      depositPaid: 1,
      balanceFen: 29,
      balancePaid: 0,
      making: { orderDate: '', etaDate: '' },
    },
  ])
})

test('an edit that did not load is never saved; switching a section off and on loses nothing', async () => {
  const { page, service } = await openVault('item-form/index?id=8001', {
    prepare: async (_, service) => service.next('GET /vault/items/{id}', { code: 500 }),
  })
  const before = structuredClone(storedItem(service, '月见'))
  await button(page, '重试').waitFor()
  await save(page, '加载失败')
  await field(page, '制作方').fill('另一家')
  for (const module of ['购买', '妆容', '购买', '妆容']) await toggle(page, module)
  await save(page, '已保存修改')
  expect(storedItem(service, '月见')).toMatchObject({ ...before, maker: '另一家' })
  expect([
    bodiesOf(service, 'POST /vault/items').length,
    bodiesOf(service, 'PUT /vault/items/{id}').length,
  ]).toEqual([0, 1])
})

test('an item follows its category when that is added, renamed or deleted', async () => {
  const { page } = await openVault('item-form/index?id=8010')
  const sheet = dialog(page, '管理自定义分类')
  const chosen = page.getByRole('group', { name: '分类' }).locator('[aria-pressed=true]')
  await hold(button(page, '鞋袜'), sheet)
  await sheet.getByRole('textbox').fill('靴子')
  await button(sheet, '保存').click()
  await expect.poll(() => chosen.innerText()).toBe('靴子')
  await sheet.getByRole('textbox').fill('首饰')
  await button(sheet, '添加').click()
  await expect.poll(() => chosen.innerText()).toBe('首饰')
  await button(sheet, '删除 首饰').click()
  await button(dialog(page, '删除分类'), '删除').click()
  await expect.poll(() => chosen.innerText()).toBe('其他')
})

test('photos stay in step with their previews when an upload fails, and one can be cropped', async () => {
  const { page, service } = await openVault('item-form/index?id=8023')
  const previewWidths = () =>
    button(page, /^照片 \d$/)
      .locator('img')
      .evaluateAll(images => images.map(image => (image as HTMLImageElement).naturalWidth))
  service.next('POST /vault/upload', { code: 400, msg: '图片太大' })
  await button(page, /^上传物品照片/).click()
  await pickPhotos(page, 40, 50, 60)
  await page.getByText('2/9').waitFor()
  await expect.poll(async () => (await previewWidths()).filter(Boolean)).toHaveLength(2)
  const [, second] = await previewWidths()

  await button(page, '编辑物品照片').click()
  await topPage(page).locator('img').first().waitFor()
  await button(page, '确认').click()
  await expect.poll(previewWidths).toEqual([2440, second])
  await save(page, '已保存修改')
  const [cropped, kept] = storedItem(service, '可调节支架').images!.map(path => service.files.get(path)!)
  expect([cropped.type, PNG.sync.read(Buffer.from(kept.bytes)).width]).toEqual(['image/jpeg', second])
})

test('saving waits for the chosen photos, which keep their order; an unreadable one is left out', async () => {
  const { page, service } = await openVault('item-form/index?id=8023')
  const release = await page.evaluateHandle(() => {
    const decode = createImageBitmap
    let release = () => {}
    const released = new Promise<void>(resolve => (release = resolve))
    Object.assign(window, { createImageBitmap: (file: Blob) => released.then(() => decode(file)) })
    return release
  })
  await button(page, /^上传物品照片/).click()
  await pickFromAlbum(page, [photo(40), heicFile, photo(60), photo(50)])
  await page.locator('.app-toast.mask').getByText('请稍候').waitFor()
  await button(page, '保存').click({ force: true })
  await expectToast(page, '1 张图片无法读取', () => release.evaluate(release => release()))
  await page.getByText('3/9').waitFor()
  expect(requestsTo(service, 'PUT /vault/items/{id}')).toHaveLength(0)

  await save(page, '已保存修改')
  const widths = storedItem(service, '可调节支架').images!.map(
    path => PNG.sync.read(Buffer.from(service.files.get(path)!.bytes)).width,
  )
  expect(widths).toEqual([40, 60, 50])
})

test('smart fill applies the chosen rows, and replaces makeups only after asking', async () => {
  const { page, service } = await openVault('item-form/index?id=8001')
  const sheet = dialog(page, /智能填写/)
  const describe = async (section: string, text: string) => {
    await button(page.getByRole('region', { name: section }), '智能填写').click()
    await field(page, '描述').fill(text)
    await button(sheet, '生成表单').click()
  }
  await describe('购买信息', '上个月在闲鱼买的，全款99，尾款12.5未付')
  await sheet.getByText('日期表达不明确，已跳过日期').waitFor()
  await sheet.getByRole('checkbox', { name: '全款 4280 99' }).click()
  await button(sheet, '修改原文').click()
  await button(sheet, '生成表单').click()
  await button(sheet, '应用 3 项').click()

  await describe('妆容信息', '白露壮士，定金300未付')
  await sheet.getByRole('checkbox', { name: '妆容 1 · 壮士 — 白露' }).waitFor()
  await sheet.getByRole('radio', { name: '替换全部' }).click()
  await sheet.getByRole('checkbox', { name: '妆容 1 · 壮士 青栀 白露' }).waitFor()
  await button(sheet, '应用 3 项').click()
  await button(dialog(page, '替换全部妆容'), '确认').click()
  await save(page, '已保存修改')
  expect(storedItem(service, '月见')).toMatchObject({
    payMethod: '闲鱼',
    fullFen: 428000,
    balanceFen: 1250,
    makeup: [{ artist: '白露', depositFen: 30000, depositPaid: 0, current: 1, album: [] }],
  })
})

test('a spoken description is appended, and the microphone closes with the press or the sheet', async () => {
  const { page } = await openVault('item-form/index', { context: { permissions: ['microphone'] } })
  await page.evaluate(() => {
    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices)
    navigator.mediaDevices.getUserMedia = async constraints => {
      const stream = await open(constraints)
      ;[window.microphone] = stream.getTracks()
      return stream
    }
  })
  const microphone = () => page.evaluate(() => window.microphone?.readyState ?? 'ended')
  async function press() {
    await button(page, '按住说话').hover()
    await page.mouse.down()
    await expect.poll(microphone).toBe('live')
  }
  await button(page, '智能填写').click()
  await field(page, '描述').fill('闲鱼 ')
  await button(page, '按住说话').click()
  await expect.poll(microphone).toBe('ended')

  await press()
  const pressedAt = Date.now()
  await expect.poll(() => Date.now() - pressedAt).toBeGreaterThan(1200) // the recorder needs real sound
  await page.mouse.up()
  await expect.poll(() => field(page, '描述').inputValue()).toBe('闲鱼\n定金500已付，尾款1200未付')

  await press()
  await page.goBack()
  await expect.poll(microphone).toBe('ended')
})

test('an edit keeps what has changed elsewhere, and a status tapped by mistake costs no owner', async () => {
  const { page, service } = await openVault('item-form/index?id=8004')
  await field(page, '制作方').fill('另一家')
  const item = storedItem(service, '冬夜礼裙')
  const owners = item.dollIds
  Object.assign(item, { balancePaid: true, note: '在别处写的' })
  for (const status of ['已出手', '已拥有']) {
    await button(page, /^状态/).click()
    await page.getByRole('menuitemradio', { name: status }).click()
  }
  await save(page, '已保存修改')
  expect(owners).not.toEqual([])
  expect(storedItem(service, '冬夜礼裙')).toMatchObject({
    maker: '另一家',
    status: 'own',
    dollIds: owners,
    balancePaid: 1,
    note: '在别处写的',
  })
})

test('a half-typed edit that comes back after a reload removes nothing that was added elsewhere', async () => {
  const { page, service } = await openVault('item-form/index?id=8004')
  await field(page, '制作方').fill('另一家')
  const added = { sell: { buyer: '小满' }, tags: { 成色: '全新' } }
  Object.assign(storedItem(service, '冬夜礼裙'), added)
  await page.reload()
  await expect.poll(() => field(page, '制作方').inputValue()).toBe('另一家')
  await save(page, '已保存修改')
  expect(storedItem(service, '冬夜礼裙')).toMatchObject({ maker: '另一家', ...added })
})
