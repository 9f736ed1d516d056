/*
 * Works the preset row and the full sheet of the eyes tab as a member would, and checks which
 * preset or GIF ends up on which eye. Each test opens the tab with openEyes, acts through
 * accessible roles, and then reads the marked radios, the service's log and files, or the body
 * that save returns. service.next alters the coming reply of one route, so it is set before the
 * tap that sends the call. Presets and GIFs are numbered separately, so an id means nothing
 * without its field.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { eyeLibraryOf } from '../../service/routes/eyes'
import { button, expectToast, requestsTo } from '../support'
import type { AppOptions } from '../support/app'
import { openEyes, pickFile, presetRow, radio, irisFile, storedPicture } from './support'

const sheetOf = (page: Page) => page.getByRole('dialog', { name: '眼柄预设' })
const nameDialog = (page: Page) => page.getByRole('dialog', { name: '给眼柄取个名字' })

/** A preset and a GIF of the user's own, both with the id 50. */
const withOwnItems: AppOptions = {
  async prepare(_, service) {
    const { presets, gifs } = eyeLibraryOf(service)
    presets.push({ id: 50, name: '自制', textureUrl: 'eyes/jade.svg', isMine: true })
    gifs.push({ id: 50, name: '自制动图', sourceUrl: 'eyes/galaxy.gif', userId: service.user.id })
  },
}

test('the sheet tells a preset from the GIF with the same id, and locks presets for members', async () => {
  // GIF 1 is 流转星河 and preset 1 is 琥珀猫瞳, so a sheet that compared bare ids would mark the wrong
  // one, or both.
  const { page, save } = await openEyes({ leftEye: { irisAssetId: '1' } })
  const sheet = sheetOf(page)
  // getAttribute throws when its locator matches several elements, so a second checked radio fails
  // the test too.
  const marked = () => sheet.getByRole('radio', { checked: true }).getAttribute('aria-label')
  await button(page, '全部').click()
  expect(await marked()).toBe('流转星河')
  // count does not wait. The check relies on marked having waited for the sheet just before.
  expect(await button(sheet, '选择').count()).toBe(0)
  await expectToast(page, '仅Plus会员可用', () => radio(sheet, '星夜').click())

  await button(sheet, '搜索').click()
  await page.keyboard.type('猫')
  await radio(sheet, '琥珀猫瞳').click()
  // The search for 猫 still applies, so this category leaves the list empty. The preset picked
  // before must stay chosen although it is no longer listed.
  await button(sheet, '梦幻色').click()
  await sheet.getByText('没有匹配的眼柄').waitFor()
  await button(sheet, '使用所选眼柄').click()
  // The number is the same as at the start but has moved from irisAssetId to presetId, and the
  // GIF's field is emptied.
  expect((await save()).leftEye).toMatchObject({ presetId: '1', irisAssetId: '' })
})

test('a PNG is cropped, named and put on the eye; a JPEG is refused', async () => {
  const { page, service } = await openEyes()
  const upload = button(presetRow(page), '上传')
  await expectToast(page, '仅支持 PNG 格式', () =>
    pickFile(page, upload, { ...irisFile, name: 'iris.jpg', mimeType: 'image/jpeg' }),
  )

  await pickFile(page, upload, irisFile)
  await button(page, '确定').click()
  await nameDialog(page).getByRole('textbox').fill(' 双色 ')
  service.next('POST /agent/eye-presets/mine', { lose: true }) // the new preset is looked up instead
  await page.keyboard.press('Enter')
  await presetRow(page).getByRole('radio', { name: '双色', checked: true }).waitFor()
  // After a lost reply the preset may already exist, so a second POST could store it twice.
  expect(requestsTo(service, 'POST /agent/eye-presets/mine')).toHaveLength(1)
  const stored = [...service.files.keys()].findLast(path => path.includes('eyes'))!
  // The point lies about 0.64 of the width from the centre (0.45 across and 0.45 down), beyond the
  // circle's radius of 0.5, so it must be fully transparent.
  expect(storedPicture(service, stored).at(0.05, 0.05)).toEqual([0, 0, 0, 0]) // it is cut round
  expect(await button(page, '从相册选择').count()).toBe(0) // Enter must not also press the upload button
})

test('a GIF is sent as it is, marked in the sheet and played on the eye', async () => {
  const { page, service, save } = await openEyes()
  const pickGif = () => pickFile(page, button(page, '上传眼柄'), 'service/sample/eyes/galaxy.gif')
  await button(page, '全部').click()
  await pickGif()
  await nameDialog(page).waitFor()
  await page.goBack() // cancels the upload, and leaves the sheet open
  await pickGif()
  await button(nameDialog(page), '上传').click()
  await sheetOf(page).getByRole('radio', { name: '我的动图', checked: true }).waitFor()
  await button(sheetOf(page), '使用所选眼柄').click()
  for (const checked of [false, true]) {
    await radio(presetRow(page), '我的动图').click() // takes it off, and puts it on again
    await presetRow(page).getByRole('radio', { name: '我的动图', checked }).waitFor()
  }

  const form = service.log.find(({ route }) => route === 'POST /agent/eye-anim/mine/upload')!.body
  // toEqual accepts no further field, so a name sent along with the GIF would fail here. The flag
  // is the text 'true' because form fields carry text.
  expect(form).toEqual({ file: expect.any(File), gazeFollow: 'true' })
  expect((await save()).leftEye).toMatchObject({ irisAssetId: '101' })
})

test('a long press renames an own item; an empty or refused name keeps the dialog', async () => {
  const { page, service } = await openEyes({}, withOwnItems)
  const dialog = page.getByRole('dialog', { name: '修改眼柄名字' })
  await radio(presetRow(page), '自制动图').hover()
  // The button is held until the dialog shows, so the test needs no knowledge of how long a press
  // must last.
  await page.mouse.down()
  await dialog.waitFor()
  await page.mouse.up()

  await dialog.getByRole('textbox').fill(' ')
  await expectToast(page, '请输入名字', () => button(dialog, '确认').click())
  await dialog.getByRole('textbox').fill('银河')
  service.next('PUT /agent/eye-anim/mine/{assetId}/name', { code: 55005, msg: '换个名字吧' })
  await expectToast(page, '换个名字吧', () => button(dialog, '确认').click())
  // Nothing is typed again: the refused dialog must still hold 银河 for this tap to succeed.
  await button(dialog, '确认').click()
  // Unchecked, because the release after a long press must not also choose the item.
  await presetRow(page).getByRole('radio', { name: '银河', checked: false }).waitFor()
  // The preset shares id 50 with the renamed GIF and must keep its own name.
  await radio(presetRow(page), '自制').waitFor()
})

test('deleted items leave both eyes, but only when the service has deleted all of them', async () => {
  const eyes = {
    leftEye: { presetId: '50', irisAssetId: '50' },
    rightEye: { presetId: '2', irisAssetId: '50' },
  }
  const { page, service, save } = await openEyes(eyes, withOwnItems)
  const sheet = sheetOf(page)
  async function deleteBoth() {
    await button(sheet, '删除 (2)').click()
    await button(page, '确认').click()
  }
  await button(page, '全部').click()
  await button(sheet, '我的上传').click()
  await button(sheet, '选择').click()
  // Without exact, 自制 would also match 自制动图.
  for (const name of ['自制', '自制动图']) await sheet.getByRole('checkbox', { name, exact: true }).click()

  // The reply confirms preset 50 but not GIF 50, which counts as a failure. The selection must
  // survive it, since deleteBoth looks for the count of 2 again.
  service.next('POST /agent/eye-assets/mine/batch-delete', { data: { deletedPresetIds: [50] } })
  await expectToast(page, '操作失败', deleteBoth)
  await deleteBoth()
  await sheet.getByText('暂无眼柄').waitFor()
  await button(sheet, '关闭').click()
  // The left eye loses both its assets and is marked as cleared; the right eye loses GIF 50 but
  // keeps preset 2.
  expect(await save()).toMatchObject({
    leftEye: { presetId: '', irisAssetId: '', cleared: true },
    rightEye: { presetId: '2', irisAssetId: '' },
  })
})
