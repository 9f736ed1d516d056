import { expect, test } from 'vitest'
import { readMp3 } from '../../service/chat/mp3'
import { slotsOf } from '../../service/voices/slots'
import {
  bodiesOf,
  button,
  chooseFiles,
  dialog,
  expectToast,
  holdRequests,
  requestsTo,
  tapFor,
  waitForPage,
} from '../support'
import { card, chooseCloneFile, cloneUntilReady, openStudio, wav } from './support'

test('a recording lasts 10 to 120 seconds, and its unsaved clone is discarded on leaving', async () => {
  const { page, service } = await openStudio('clone?id=4002', { phone: undefined })
  async function record() {
    await button(page, '开始录音').click()
    await button(page, '停止录音').waitFor()
  }
  await record()
  await tapFor(button(page, '停止录音'), '录音时长需大于10秒')

  await record()
  await button(page, '《用户协议》').click()
  await waitForPage(page, 'pages/webview/index')
  await page.goBack() // covering the page has closed the microphone

  await record()
  await page.getByText(/已录制 [2-9] 秒/).waitFor() // the microphone runs in real time
  await expectToast(page, '录音完成', () => page.clock.runFor(118_000))
  await cloneUntilReady(page)
  const [{ file, ...fields }] = bodiesOf(service, 'POST /userVoice')
  expect(fields).toEqual({ id: '4002', type: '1', deferSave: '1' })
  const bytes = new Uint8Array(await (file as File).arrayBuffer())
  const mp3 = readMp3(bytes)!
  expect(mp3).toMatchObject({ sampleRate: 16_000, isMono: true })
  expect(Math.round((bytes.length * 8) / mp3.seconds / 1000)).toBe(96)

  await page.goBack()
  await button(page, '继续编辑').click()
  await button(page, '返回').click()
  await button(page, '确认退出').click()
  await waitForPage(page, 'pages/home/index/index')
  await expect.poll(() => requestsTo(service, 'POST /userVoice/clone/{voiceId}/discard')).toHaveLength(1)
  expect(slotsOf(service)[1]).toMatchObject({ attempts: 1, clone: undefined })
})

test('back does not discard a clone that is being saved', async () => {
  const { page, service } = await openStudio('clone?id=4002')
  await chooseCloneFile(page)
  await cloneUntilReady(page)
  const release = await holdRequests(page, '**/confirm')
  await button(page, '保存音色').click()
  await page.getByText('保存中').waitFor()
  await page.goBack()
  expect(await dialog(page, '当前娃音未保存').count()).toBe(0)
  release()
  await waitForPage(page, 'pages/home/index/index')
  expect(slotsOf(service)[1].attempts).toBe(0)
})

test('a clone goes on after a reload, and a failed one is tried again', async () => {
  const { page, service } = await openStudio('clone?id=4002')
  await waitForPage(page, 'pages/sound/vud/clone')
  await page.getByRole('radio', { name: '本地音频文件' }).click()
  const chooseFile = (file: ReturnType<typeof wav>) => chooseFiles(button(page, '选择音频文件'), file)
  await expectToast(page, '请选择MP3或WAV', () => chooseFile(wav(12, 'take')))
  await chooseFile(wav(0.4))
  service.next('POST /userVoice', { code: 500 }) // closes the question
  for (const name of ['下一步', '确认并上传', '开始克隆', '确认并上传', '开始克隆'])
    await button(page, name).click()
  while (!(await page.getByText('复刻失败').isVisible())) await page.clock.fastForward(1000)
  await button(page, '重新上传').click()

  await button(page, '删除').click()
  await chooseFile(wav(12))
  for (const name of ['下一步', '确认并上传', '开始克隆']) await button(page, name).click()
  await page.getByText('正在复刻音色').waitFor()
  await button(page, '重新上传').click()
  for (const name of ['下一步', '确认并上传', '开始克隆']) await button(page, name).click()
  await page.getByText('正在复刻音色').waitFor()
  await page.reload()
  while (!(await button(page, '保存音色').isVisible())) await page.clock.fastForward(1000)
  await tapFor(button(page, '保存音色'), '保存成功')
  expect(slotsOf(service)[1].attempts).toBe(0)
})

test('the latest designed version is saved, for one attempt', async () => {
  const { page, service } = await openStudio()
  await button(card(page, '我的娃音 2'), '设计娃音').click()
  await tapFor(button(page, '生成试听音色'), '请输入音色描述')
  await button(page, /^软糯甜美/).click()
  await button(page, '生成试听音色').click()
  await button(page, /^元气满满/).click()
  await button(page, '重新生成试听').click()
  await page.getByText('第 2 版').waitFor()
  await button(page, '取消').click()
  await button(page, '继续编辑').click()

  await button(page, '保存娃音').click()
  service.next('POST /userVoice/design/confirm', { code: 500, msg: '服务忙' })
  await tapFor(button(page, '确认保存'), '服务忙')
  await tapFor(button(page, '确认保存'), '保存成功')
  await waitForPage(page, 'pages/sound/vud/index')
  await card(page, '我的娃音 2').getByText('0 次').waitFor()
  expect(slotsOf(service)[1].timbre!.pitch).toBeLessThan(190) // the boy's voice
})

test('from the second voice on a card, saving says that the earlier one is replaced', async () => {
  const { page } = await openStudio('index', {
    prepare: async (_, service) => (slotsOf(service)[1].attempts = 3),
  })
  const warning = page.getByText('新娃音会替换原有娃音')
  for (const warnings of [0, 1]) {
    await button(card(page, '我的娃音 2'), '设计娃音').click()
    await button(page, /^软糯甜美/).click()
    await button(page, '生成试听音色').click()
    await button(page, '保存娃音').click()
    await dialog(page, '保存这版娃音？').waitFor()
    expect(await warning.count()).toBe(warnings)
    await tapFor(button(page, '确认保存'), '保存成功')
    await page.clock.fastForward(1200)
    await waitForPage(page, 'pages/sound/vud/index')
  }
  await button(card(page, '我的娃音 2'), '克隆娃音').click()
  await button(page, '确认').click()
  await chooseCloneFile(page)
  await cloneUntilReady(page)
  await warning.waitFor()
  await page.reload()
  await warning.waitFor()
})

test('a saved mix is edited, previewed and saved with its shares', async () => {
  const { page, service } = await openStudio()
  service.next('GET /userVoice/clone/{voiceId}', { code: 500, msg: '服务忙' })
  await button(page, '编辑混音').click()
  await button(page, '重试').click()
  await button(page, '添加音色').click()
  await tapFor(button(page, '最多 3 个音色'), '最多 3 个音色')
  await button(page, /必填/).click()
  await page.getByPlaceholder('搜索音色').fill('ivy')
  await button(page, 'Ivy').click()

  await button(page, '生成').click()
  await page.getByRole('button', { name: '点击播放试听', pressed: true }).waitFor()
  await page.getByRole('slider', { name: '语速' }).fill('1.15')
  await tapFor(button(page, '点击生成试听'), '请先点击生成')

  slotsOf(service).find(({ id }) => id === '4003')!.mix!.volume = 1.5 // on another device
  await button(page, '保存混音').click()
  await button(dialog(page, '保存混音「午后红茶」？'), '确认保存').click()
  await waitForPage(page, 'pages/sound/vud/index')
  expect(bodiesOf(service, 'POST /userVoice/mix')).toMatchObject([
    {
      id: '4003',
      speed: 1.15,
      volume: 1.5,
      timbreWeights: [
        { voiceId: 'code-voice-moon', weight: 40 },
        { voiceId: 'code-voice-lamp', weight: 27 },
        { voiceId: 'code-voice-ivy', weight: 33 },
      ],
    },
  ])
})

test('a saved mix keeps the voices beyond a limit that arrives late', async () => {
  const { page, service } = await openStudio()
  service.next('GET /userVoice/mix/limit', { data: 1 })
  const release = await holdRequests(page, '**/mix/limit')
  await button(page, '编辑混音').click()
  await page.getByText('2 / 2').waitFor()
  release()
  await page.getByText('2 / 1').waitFor()
})
