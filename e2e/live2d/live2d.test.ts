import { zipSync } from 'fflate'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { Application } from '../../service/live2d/page/renderer'
import { sampleFiles } from '../../service/live2d/sample'
import { field, openRoleConfig, openTab } from '../role/support'
import { button, chooseFiles, expectToast, openApp, swipeFrom } from '../support'

declare const live2dLibrary: { applications: Application[] }

/** What has reached the local runtime, for each stage that exists. */
const stages = (page: Page) =>
  page.evaluate(() =>
    live2dLibrary.applications.map(({ ticker: { started, maxFPS }, model }) => ({
      started,
      maxFPS,
      played: model!.played,
    })),
  )
const canvas = (page: Page) => page.locator('.live2d-canvas')
const callUrl = '/pages/world/call/index?agentId=2004'

test('an owner uploads a model, names and plays a motion, places the model, submits it and removes it', async () => {
  const { page, save } = await openRoleConfig()
  const upload = (name: string, bytes: Uint8Array, toast: string) =>
    expectToast(page, toast, () =>
      chooseFiles(button(page, /^选择$/), { name, mimeType: 'application/zip', buffer: Buffer.from(bytes) }),
    )
  await openTab(page, 'Live2D')
  await upload('model.zip.txt', zipSync({}), '请选择压缩包')
  await upload('empty.zip', zipSync({}), '没有可用的模型主文件')
  for (const File of ['https://tracker.test/a.json', '//tracker.test/a.json', '../sample/a.json']) {
    const settings = Buffer.from(JSON.stringify({ FileReferences: { Motions: { Idle: [{ File }] } } }))
    await upload('hostile.zip', zipSync({ 'a.model3.json': settings }), '压缩包以外的文件')
  }
  await upload('Winter.ZIP', zipSync(sampleFiles()), '上传成功')
  await page.getByText('待提交').waitFor()
  await page.reload()
  await openTab(page, 'Live2D')
  await page.getByText('待提交').waitFor()
  await canvas(page).waitFor()
  await button(page, '收起预览').click()
  expect(await stages(page)).toEqual([])

  await button(page, /动作$/).click()
  await field(page, '重命名为 wave').fill('Hi')
  await field(page, '重命名为 nod').pressSequentially('Hi there')
  await button(page, '播放 Hi there').click()
  await expect.poll(() => stages(page)).toMatchObject([{ played: ['motions/nod.motion3.json'] }])

  await canvas(page).hover()
  const { x, y, height } = (await canvas(page).boundingBox())!
  await swipeFrom(page, x + 20, y + height / 2, 280)
  expect(await save()).toMatchObject({
    live2dEnabled: true,
    live2dManifest: { name: 'Winter', transform: { scale: 1, x: 1, y: 0 } },
    live2dActionMap: {
      motions: { Hi: { group: 'Greet', index: 0 }, 'Hi there': { group: 'Reply', index: 0 } },
    },
  })
  await page.getByText('审批中').waitFor()

  await button(page, '移除 Live2D 配置').click()
  expect(await save()).toMatchObject({ live2dEnabled: false, live2dAssetId: '', live2dModelUrl: '' })
  expect(await stages(page)).toEqual([])
})

test('in a call the doll speaks and plays actions, pauses while covered and is released afterwards', async () => {
  const { page, service, go } = await openApp()
  await go(callUrl)
  await canvas(page).waitFor()
  await button(page, /^动作/).click()
  await button(page, '挥手').click()
  await button(page, /^表情/).click()
  await button(page, '害羞').click()
  const played = ['motions/wave.motion3.json', 'expressions/shy.exp3.json']
  expect(await stages(page)).toEqual([{ started: true, maxFPS: 30, played }])

  const lipsMoved = page.waitForFunction(
    () => live2dLibrary.applications[0].model!.internalModel.coreModel.values.ParamMouthOpenY > 0.1,
  )
  service.calls.connection!.hear('我到家了')
  await lipsMoved

  await go('/pages/help/index')
  await expect.poll(() => stages(page)).toMatchObject([{ started: false }])
  await page.goBack()
  await expect.poll(() => stages(page)).toMatchObject([{ started: true }])
  await button(page, '挂断').click()
  await expect.poll(() => stages(page)).toEqual([])
})

test('without the runtime the call shows the picture, and the preview says why and can try again', async () => {
  let isMissing = true
  const { page, go } = await openApp({
    route: '/homeCom/role-config/index?agentId=2004',
    prepare: page =>
      page.route('**/static/live2d/renderer.js', route => (isMissing ? route.abort() : route.continue())),
  })
  await openTab(page, 'Live2D')
  await page.getByText('Live2D 运行组件缺失').waitFor()

  const failed = page.waitForEvent('requestfailed')
  await go(callUrl)
  await failed
  await page.locator('.call-page .niche').waitFor()
  await button(page, '挂断').click()

  isMissing = false
  await button(page, '重新加载').click()
  await canvas(page).waitFor()
})
