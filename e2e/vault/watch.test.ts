import { expect, test } from 'vitest'
import { vaultOf } from '../../service/vault/store'
import { bodiesOf, button, dialog, hold, tapFor } from '../support'
import { card, cardNames, openVault, pickPhotos } from './support'

test('an entry is added with a picture and a moment, and handed to the alarm clock', async () => {
  const { page, service } = await openVault('watch/index', {
    phone: 'android',
    prepare: page => page.clock.setFixedTime(new Date(2030, 2, 5, 23, 10, 20)),
  })
  await button(page, '新增蹲物').click()
  const sheet = dialog(page, '新增蹲物')
  await tapFor(button(sheet, '保存'), '请填写名称')
  await sheet.getByRole('textbox', { name: '名称' }).fill('兔耳帽')
  await button(sheet, '上传截图/图片').click()
  await pickPhotos(page, 40)
  await button(sheet, '更换图片').waitFor()
  await tapFor(button(sheet, '加闹钟'), '先选好预期日期时间')

  await button(sheet, /^预期日期时间/).click()
  for (const name of ['2030-04-02', '半点', '时 +1', '秒 −1', '完成'])
    await button(dialog(page, '预期日期时间'), name).click()
  service.phone.next('alarm.set', 'allow')
  await button(sheet, '加闹钟').click()
  await expect
    .poll(() => Object.values((service.phone.prompts[0]?.details as { extras: object })?.extras ?? {}))
    .toEqual([0, 30, '4月2日 00:30:59 开抢 · 兔耳帽', false])

  service.next('POST /vault/watchlist', { code: 500 })
  await tapFor(button(sheet, '保存'), '保存失败')
  await button(sheet, '保存').click()
  await card(page, '兔耳帽').getByText('2030-04-02 00:30:59').waitFor()
  expect(vaultOf(service).watchlist[0]).toMatchObject({
    kind: '蹲娃衣',
    done: 0,
    image: expect.stringMatching(/^vault\//),
  })
})

test('a catch is taken into the vault once, and a missed entry can be dropped', async () => {
  const { page, service } = await openVault('watch/index')
  await button(card(page, '限定黄铜提灯'), '没抢到').click()
  await button(page, '不蹲了').click()
  await button(dialog(page, '不蹲了'), '确认').click()
  await card(page, '限定黄铜提灯').waitFor({ state: 'detached' })

  await hold(button(page, '薄巧娃衣'), dialog(page, '薄巧娃衣'))
  await button(dialog(page, '薄巧娃衣'), '抢到了').click()
  await expect.poll(() => cardNames(page)).toEqual(['青栀的春季妆位', '薄巧娃衣', '月白编发'])
  await button(card(page, '薄巧娃衣'), '一键入库').click()
  await button(page, /^当前状态 待发货/).waitFor()
  await page.goBack()
  await button(card(page, '薄巧娃衣'), '查看').click()
  await button(page, /^当前状态 待发货/).waitFor()
  expect(bodiesOf(service, 'POST /vault/watchlist/{id}/import')).toHaveLength(1)
})

test('a change of state keeps an edit whose reload failed', async () => {
  const { page, service } = await openVault('watch/index')
  await button(page, '薄巧娃衣').click()
  await page.getByRole('textbox', { name: '名称' }).fill('薄巧披风')
  service.next('GET /vault/watchlist', { delay: 0 }) // before the save
  service.next('GET /vault/watchlist', { code: 500 })
  await tapFor(button(page, '保存'), '加载失败')
  await button(card(page, '薄巧披风'), '蹲蹲').click()
  await tapFor(button(dialog(page, '薄巧披风'), '没抢到'), '状态已更新')
  expect(vaultOf(service).watchlist).toContainEqual(
    expect.objectContaining({ name: '薄巧披风', state: '没抢到' }),
  )
})

test('a save that another device has made obsolete leaves the list as it is now', async () => {
  const { page, service } = await openVault('watch/index')
  await button(card(page, '薄巧娃衣'), '蹲蹲').click()
  const { watchlist } = vaultOf(service)
  Object.assign(
    watchlist.find(({ name }) => name === '薄巧娃衣')!,
    { state: '抢到了', done: true },
  )
  watchlist.splice(
    watchlist.findIndex(({ name }) => name === '青栀的春季妆位'),
    1,
  )
  await button(dialog(page, '薄巧娃衣'), '没抢到').click()
  await button(dialog(page, '这里的内容后来在别处改过'), '取消').click()
  await button(dialog(page, '薄巧娃衣'), '取消').click()
  await button(card(page, '薄巧娃衣'), '一键入库').waitFor()
  expect(await cardNames(page)).toEqual(['薄巧娃衣', '月白编发', '限定黄铜提灯'])
})
