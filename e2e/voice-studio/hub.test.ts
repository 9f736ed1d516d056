import { expect, test } from 'vitest'
import { identityOf, personAged } from '../../service/account/identity'
import { slotsOf } from '../../service/voices/slots'
import { bodiesOf, button, chooseFiles, dialog, expectToast, tapFor, waitForPage } from '../support'
import { card, chooseLargeFile, openStudio, wav } from './support'

test('voices are heard one at a time, renamed, and held to their attempts and mix slots', async () => {
  const { page, service } = await openStudio()
  const preview = (name: string, pressed?: boolean) =>
    card(page, name).getByRole('button', { name: '效果试听', pressed })
  await preview('枕边故事').click()
  await preview('枕边故事', true).waitFor()
  await preview('午后红茶').click()
  await preview('午后红茶', true).waitFor()
  expect(await preview('枕边故事', false).count()).toBe(1)

  await tapFor(button(card(page, '枕边故事'), '克隆娃音'), '克隆娃音剩余次数不足')

  service.next('GET /userVoice/mix/save-slot/limit', { data: 1 })
  await page.reload()
  await button(card(page, '枕边故事'), '重命名').click()
  await page.getByRole('textbox').fill('  ')
  await tapFor(button(page, '确认'), '请输入名称')
  await page.getByRole('textbox').fill('晚安')
  await tapFor(button(page, '确认'), '重命名成功')
  await card(page, '晚安').waitFor()
  await tapFor(button(page, '新增混音'), '混音保存位已用完（1 个）')
})

test('buying passes the identity check or its fallback, and a child meets the guardian gate', async () => {
  const { page, service } = await openStudio('index', {
    prepare: async (_, service) => service.next('GET /userVoice/price', { data: 9900 }),
  })
  const gate = dialog(page, '需监护人同意')
  identityOf(service).person = personAged(12)
  await button(page, '新增娃音').click()
  await button(gate, '取消').click()

  // The fallback knows nothing of guardians, so it is the order that gets refused.
  service.next('GET /user/identity-auth/status', { code: 500 })
  await button(page, '新增娃音').click()
  await button(page, '混音消耗复刻次数吗？').click()
  await page.getByText('不消耗，放心混。').waitFor()
  await button(page, /^确认支付 ¥99/).click()
  await button(dialog(page, '确认购买'), '确认支付 ¥99').click()
  await button(page, /¥99\.00/).click()
  await button(gate, '取消').click()
  await button(dialog(page, '确认购买'), '关闭').first().click()
  await button(dialog(page, '音色复刻'), '返回').click()

  identityOf(service).person = undefined
  await button(page, '新增娃音').click()
  await waitForPage(page, 'pages/user/identityAuth/index')
})

test('an iPhone buys the standard tier from Apple', async () => {
  const { page, service } = await openStudio('index', { phone: 'iphone' })
  await button(page, '新增娃音').click()
  await page.getByRole('radio', { name: '音色卡标准' }).click()
  await button(page, /^确认支付 ¥19\.9/).click()
  await button(dialog(page, '确认购买'), '确认支付 ¥19.9').click()
  await button(page, /^(支付|购买)$/).click()
  await card(page, '我的娃音 3').waitFor()
  expect(slotsOf(service)[0]).toMatchObject({ tier: 'WAVEYOUN1', attempts: 1 })
})

test('a song is checked, added with a voice of its collection, fused and deleted', async () => {
  const { page, service } = await openStudio('index?tab=song', { phone: undefined })
  const sheet = dialog(page, '新增娃娃歌曲')
  async function select(field: RegExp, option: string) {
    await button(sheet, field).click()
    await page.getByRole('menuitemradio', { name: option }).click()
  }
  await button(page, '新增歌曲').click()
  await sheet.getByRole('textbox').fill('小星星')
  await select(/^音色集/, '白瓷')
  await select(/^音色 /, '糖霜')
  await select(/^音色集/, '远方')
  await tapFor(button(sheet, '确认'), '请选择音色')
  await select(/^音色 /, 'Ivy')

  const choose = (file: ReturnType<typeof wav>) => chooseFiles(button(sheet, /^选择音频文件/), file)
  for (const [file, toast] of [
    [wav(9.99), '音频时长需要'],
    [wav(12, 'take.m4a'), '只能上传'],
    [wav(120.01), '音频时长需要'],
    [wav(12, 'take'), '只能上传'],
    [{ ...wav(0), buffer: Buffer.from('not audio') }, '音频文件解析失败'],
  ] as const)
    await expectToast(page, toast, () => choose(file))
  await expectToast(page, '不能超过20MB', () => chooseLargeFile(button(sheet, /^选择音频文件/), 20_971_521))
  await tapFor(button(sheet, '确认'), '请先选择音频文件')

  await choose(wav(10))
  await button(sheet, '取消').click()
  await button(page, '新增歌曲').click()
  service.next('POST /userVoice/song', { code: 500, msg: '服务忙' })
  await tapFor(button(sheet, '确认'), '服务忙')
  await tapFor(button(sheet, '确认'), '新增歌曲成功')
  expect(bodiesOf(service, 'POST /userVoice/song')[1]).toMatchObject({
    ttsModelId: 'tts-faraway',
    ttsVoiceId: 'voice-ivy',
  })

  const song = card(page, '小星星')
  await button(song, '音色融合').click()
  await button(dialog(page, '音色融合'), '确认').click()
  await song.getByText('融合中...').waitFor()
  await page.getByText('今日融合剩余 2 次').waitFor()
  await page.reload()
  await song.getByText('已融合').waitFor()
  await button(song, '删除').click()
  await button(page, '确认').click()
  await song.waitFor({ state: 'detached' })
  await button(page, '返回').click()
  await card(page, '枕边故事').waitFor()
})

test('the file picker page filters by its query and posts the chosen file to its host', async () => {
  const { page, service } = await openStudio()
  await page.goto(`http://localhost:${service.port}/static/file-picker/index.html?ext=,mp3, .wav,`)
  await page.evaluate('window.quenvaleHost = { postMessage: message => (window.posted = message) }')
  const input = page.getByLabel('Select an audio file')
  expect(await input.getAttribute('accept')).toBe('audio/*,.mp3,.wav')
  await input.setInputFiles(wav(1))
  await page.getByText('posted: take.wav').waitFor()
  expect(await page.evaluate('posted')).toEqual({
    data: { type: 'file', name: 'take.wav', size: 8044, mime: 'audio/wav' },
  })
})
