import { PNG } from 'pngjs'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { findGoods, submissionsOf } from '../../service/catalogue/store'
import {
  bodiesOf,
  button,
  expectToast,
  openApp,
  pickFromAlbum,
  requestsTo,
  tapFor,
  topPage,
  waitForPage,
} from '../support'
import { pictureFile } from '../support/pictures'

const pictures = (count: number) => Array.from({ length: count }, (_, n) => pictureFile(`${n}.png`))

async function pick(page: Page, field: RegExp, choice?: string) {
  await button(page, field).click()
  if (choice) await button(page.getByRole('dialog'), choice).click()
  await button(page, '完成').click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
}

test('a plan is submitted with cropped pictures, kept after a failure, and its review is shown', async () => {
  const { page, service } = await openApp({ route: '/diyVudPage/avatar/plan-submit?name=%20心动小镇' })
  async function leaveCropPage(by: string) {
    await waitForPage(page, 'pages/world/story/cover-crop/index')
    const cropPage = (await topPage(page).elementHandle())!
    await topPage(page).locator('.stage img').first().waitFor()
    await button(topPage(page), by).click()
    await cropPage.waitForElementState('hidden')
  }
  await button(page, '添加图片').click()
  await pickFromAlbum(page, pictures(4))
  service.next('POST /user/image', { code: 500 })
  await expectToast(page, '图片上传失败', () => leaveCropPage('确认'))
  await leaveCropPage('确认')
  await leaveCropPage('取消')

  await pick(page, /请选择类型/, '明盒')
  await page.getByPlaceholder('输入高度').fill('25')
  await pick(page, /^高度/, 'mm')
  await pick(page, /^日期/)
  await button(page, /请选择工艺/).click()
  for (const name of ['植发', 'MJD', '植发', '假发']) await page.getByRole('checkbox', { name }).click()
  service.next('POST /bjd/plans/submission', { code: 500, msg: '服务忙' })
  await tapFor(button(page, '提交申请'), '服务忙')
  await tapFor(button(page, '提交申请'), '已提交')
  expect(bodiesOf(service, 'POST /bjd/plans/submission')[1]).toMatchObject({
    name: '心动小镇',
    productType: '明盒',
    sizeDesc: '25mm',
    wigType: 'MJD / 假发',
    releaseMonth: new Date().toLocaleDateString('sv-SE').slice(0, 7),
    images: [expect.stringMatching(/^user\//)],
  })
  await page.getByText('待审核').waitFor()
  await tapFor(button(page, '提交申请'), '请先填企划名称')

  submissionsOf(service).plans[0].review!.dueAt = 0
  await page.reload()
  await page.getByText('缺少资料来源').waitFor()
})

test('a correction starts from its entry, takes a link from the clipboard, and stops uploading at a failure', async () => {
  const { page, service } = await openApp({
    route: '/diyVudPage/avatar/item-detail?id=6001',
    context: { permissions: ['clipboard-read', 'clipboard-write'] },
    prepare: async (_, service) => (findGoods(service, '6001').name = '黑 & 白 100%'),
  })
  await button(page, '修订娃物词条').click()
  await page.evaluate(() =>
    navigator.clipboard.writeText('看看 https://example.com/a?via=weidian.com，复制打开'),
  )
  await button(page, '粘贴新链接').click()
  const draft = page.getByPlaceholder('粘贴商品页或笔记链接')
  await expect.poll(() => draft.inputValue()).toBe('https://example.com/a?via=weidian.com')
  await draft.press('Enter')
  await page.getByText('微店', { exact: true }).waitFor()
  await button(page, '粘贴新链接').click()
  await expect.poll(() => draft.inputValue()).not.toBe('')
  await tapFor(button(page, '确认'), '这条链接已经贴过了')
  await draft.fill('abc')
  await tapFor(button(page, '确认'), '看起来不是一条有效链接')
  await draft.fill('https://example.com/a?via=weidian.com')

  service.next('POST /user/image', {})
  service.next('POST /user/image', { code: 500 })
  await button(page, '添加').click()
  const buffer = PNG.sync.write(new PNG({ width: 90, height: 90 }), { deflateLevel: 0 })
  const files = [{ ...pictureFile(), buffer }, ...pictures(2)]
  await expectToast(page, '图片上传失败', () => pickFromAlbum(page, files))
  await page.getByPlaceholder('补充说明').fill('尺'.repeat(1000))
  await tapFor(button(page, '提交词条'), '已提交')
  expect(requestsTo(service, 'POST /user/image')).toHaveLength(2)
  // As it was chosen, because reviewers read watermarks in it.
  expect(Buffer.from([...service.files.values()].at(-1)!.bytes)).toEqual(buffer)
  expect(bodiesOf(service, 'POST /bjd/items/submission')).toEqual([
    {
      name: '黑 & 白 100%',
      category: 'WIG',
      sourceLinks: [
        { url: 'https://notes.example.com/goods/6001' },
        { url: 'https://example.com/a?via=weidian.com' },
      ],
      images: [expect.any(String)],
      remark: '[修订娃物词条 #6001]\n'.padEnd(1000, '尺'),
      contact: '',
    },
  ])
  await tapFor(button(page, '提交词条'), '至少贴一条来源链接')
})
