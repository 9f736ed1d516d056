import { expect, test } from 'vitest'
import { vaultOf } from '../../service/vault/store'
import {
  bodiesOf,
  button,
  dialog,
  holdRequests,
  tapFor,
  topPage,
  waitForPage,
  waitForTransient,
} from '../support'
import { card, openVault, storedItem } from './support'

test('a status shows at once and is put back when refused; a sold item loses its owners until that is corrected', async () => {
  const { page, service } = await openVault('item/index?id=8004')
  const setStatus = async (name: string, toast: string) => {
    await button(page, /^当前状态/).click()
    await tapFor(page.getByRole('menuitemradio', { name }), toast)
  }
  await topPage(page).getByText('¥820', { exact: true }).waitFor() // never masked here

  const before = structuredClone(storedItem(service, '冬夜礼裙'))
  service.next('PUT /vault/items/{id}/status', { code: 500 })
  await setStatus('已出手', '改状态失败')
  await button(page, /待补尾 · \d+\/\d+前/).waitFor()
  await page.getByText('归属', { exact: true }).waitFor()

  await setStatus('已出手', '已改为「已出手」')
  await page.getByText('归属', { exact: true }).waitFor({ state: 'detached' })
  expect(storedItem(service, '冬夜礼裙')).toMatchObject({ status: 'sold', etaDate: '', dollIds: [] })
  await page.reload()
  await setStatus('已拥有', '已改为「已拥有」')
  await page.getByText('归属', { exact: true }).waitFor()
  expect(storedItem(service, '冬夜礼裙')).toMatchObject({ ...before, status: 'own', etaDate: '' })
})

test('an item that was saved as sold by mistake gets its dolls back, and its deadline is offered again', async () => {
  const { page, service, go } = await openVault('item-form/index?id=8004')
  const { etaDate, dollIds } = structuredClone(storedItem(service, '冬夜礼裙'))
  const setStatus = async (name: string) => {
    await button(topPage(page), /状态/).click()
    await page.getByRole('menuitemradio', { name }).click()
  }
  await setStatus('已出手')
  await tapFor(button(page, '保存'), '已保存修改')
  expect(storedItem(service, '冬夜礼裙').dollIds).toEqual([])
  await waitForPage(page, 'pages/home/index/index')

  await go('/pages/world/vault/item-form/index?id=8004')
  await setStatus('待补尾')
  await button(dialog(page, '最晚期限'), '取消').click()
  await setStatus('已出手')
  await tapFor(button(page, '保存'), '已保存修改')
  await waitForPage(page, 'pages/home/index/index')

  await go('/pages/world/vault/item/index?id=8004')
  await setStatus('待补尾')
  await tapFor(button(dialog(page, '最晚期限'), '完成'), '已改为「待补尾」')
  expect(storedItem(service, '冬夜礼裙')).toMatchObject({ status: 'tail', etaDate, dollIds })
})

test('an item is copied, and closes once it is deleted', async () => {
  const { page, service } = await openVault('item/index?id=8001')
  const run = async (action: string, confirm: string, toast: string) => {
    await button(topPage(page), '更多').click()
    await page.getByRole('menuitem', { name: action }).click()
    await tapFor(button(page.getByRole('dialog'), confirm), toast)
  }
  await page.getByText('累计 ¥1,432 · 2 次上妆').waitFor()
  await run('复制', '确认', '已复制副本')
  service.next('DELETE /vault/items/{id}', { code: 500 })
  await run('删除', '删除', '删除失败')
  await run('删除', '删除', '已删除')
  await page.getByRole('region', { name: '妆史' }).waitFor({ state: 'detached' })
  expect(
    vaultOf(service)
      .items.slice(0, 2)
      .map(({ name }) => name),
  ).toEqual(['月见 副本', '松烟'])
})

test('the to-do list groups by urgency and reads the delivery of a making from its detail', async () => {
  const { page, service } = await openVault('todo/index')
  await page.getByText('共 10 件待处理 · 1 件逾期').waitFor()
  const heads = await topPage(page).getByRole('heading', { level: 2 }).allInnerTexts()
  expect(heads.map(head => head.replace(/\s+/g, ' '))).toEqual([
    '已逾期 1',
    '7 天内 1',
    '待补尾 2',
    '待补邮 1',
    '制作中 3',
    '待发货 2',
  ])
  const making = await page.getByRole('region', { name: '制作中' }).getByText(/还剩/).allInnerTexts()
  expect(making).toEqual(['还剩 16 天', '还剩 38 天', '还剩 45 天'])
  expect(bodiesOf(service, 'GET /vault/items/{id}')).toHaveLength(3)
})

test('marking an amount paid changes that flag alone, on the item as the service has it now', async () => {
  const { page, service } = await openVault('due/index')
  const markPaid = async (toast: string) => {
    await button(card(page, '绯'), '标记已付').click()
    await page.getByText('把「绯」的尾款 ¥2,400 记为已付？').waitFor()
    await tapFor(button(dialog(page, '标记已付'), '标记已付'), toast)
  }
  await page.getByText('共 9 笔未付 · 合计 ¥****').waitFor()
  const before = structuredClone(
    Object.assign(storedItem(service, '绯'), { payMethod: '微信', note: '后来写的' }),
  )

  service.next('GET /vault/items/{id}', { data: null })
  await markPaid('保存失败')
  expect(bodiesOf(service, 'PUT /vault/items/{id}')).toEqual([])
  await markPaid('已标记为已付')
  await page.getByText('共 8 笔未付').waitFor()
  expect(storedItem(service, '绯')).toMatchObject({
    ...before,
    making: { ...before.making, balancePaid: 1 },
  })
})

test('a second amount can be marked paid while the first is being saved', async () => {
  const { page } = await openVault('due/index')
  await page.getByText('共 9 笔未付').waitFor()
  const release = await holdRequests(page, '**/vault/items/*')
  const buttons = button(topPage(page), '标记已付')
  for (const index of [0, 1]) {
    await buttons.nth(0).click()
    await button(dialog(page, '标记已付'), '标记已付').click()
    await expect.poll(() => topPage(page).getByRole('button', { name: '保存中' }).count()).toBe(index + 1)
  }
  release()
  await page.getByText('共 7 笔未付').waitFor()
})

test('an edit opened while a status is still being saved does not undo it', async () => {
  const { page, service } = await openVault('item/index?id=8004')
  const release = await holdRequests(page, '**/vault/items/8004/status')
  await button(page, /^当前状态/).click()
  await page.getByRole('menuitemradio', { name: '已拥有' }).click()
  await button(topPage(page), '编辑').click()
  await page.getByRole('heading', { name: '编辑娃物' }).waitFor()
  release()
  await page.getByRole('textbox', { name: '制作方' }).fill('另一家')
  await tapFor(button(topPage(page), '保存'), '已保存修改')
  expect(storedItem(service, '冬夜礼裙')).toMatchObject({ status: 'own', maker: '另一家' })
})

test('the due list shows no sum that may be too low, and is sorted once all are known, not by each payment', async () => {
  let release = () => {}
  const { page } = await openVault('due/index', {
    async prepare(page, service) {
      vaultOf(service).items = [
        { id: 1, name: '外套', status: 'own', fullFen: 40_000, fullPaid: false },
        { id: 2, name: '娃', status: 'own', fullFen: 50_000, fullPaid: false },
        { id: 3, name: '妆', status: 'own', makeup: [{ balanceFen: 70_000 }] },
        {
          id: 4,
          name: '裙',
          status: 'own',
          fullFen: 10_000,
          fullPaid: false,
          makeup: [{ balanceFen: 80_000 }],
        },
      ]
      release = await holdRequests(page, '**/vault/items/*')
    },
  })
  const rows = () =>
    topPage(page)
      .getByRole('article')
      .evaluateAll(cards =>
        cards.map(card => `${card.ariaLabel} ${card.querySelector('.total')!.textContent}`),
      )
  await page.getByText('共 — 笔未付 · 合计 —').waitFor()
  await button(page, '显示金额').click()
  expect(await rows()).toEqual(['娃 —', '外套 —', '裙 —'])
  release()
  await page.getByText('共 5 笔未付 · 合计 ¥2500').waitFor()
  expect(await rows()).toEqual(['裙 ¥900', '妆 ¥700', '娃 ¥500', '外套 ¥400'])

  await button(card(page, '裙'), '标记已付').last().click()
  await tapFor(button(dialog(page, '标记已付'), '标记已付'), '已标记为已付')
  await expect.poll(rows).toEqual(['裙 ¥100', '妆 ¥700', '娃 ¥500', '外套 ¥400'])
  await button(card(page, '裙'), /裙/).first().click()
  await topPage(page).getByRole('region', { name: '妆史' }).waitFor()
  release = await holdRequests(page, '**/vault/items')
  await page.goBack()
  await expect.poll(rows).toEqual(['妆 ¥700', '娃 ¥500', '外套 ¥400', '裙 ¥100'])
  release()
})

test('the due list says so when it may lack amounts', async () => {
  const { page, service, go } = await openVault('watch/index')
  await card(page, '薄巧娃衣').waitFor()
  service.next('GET /vault/items/{id}', { code: 500 })
  await Promise.all([waitForTransient(page, 'body', '金额还不完整'), go('/pages/world/vault/due/index')])
})
