import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { allAgents } from '../../service/agents'
import { button, expectToast, fingerOn } from '../support'
import { around, drag, openEyes, pickFile, presetRow, radio, storedPicture, irisFile } from './support'

const stage = (page: Page) => page.getByRole('group', { name: '眼睛预览' })
const red = [255, 0, 0, 255]
const blue = [0, 0, 255, 255]

test('drag, pinch, handle and marker each change only their own value, and a reload shows them again', async () => {
  const { page, save } = await openEyes()
  await radio(presetRow(page), '琥珀猫瞳').click()
  const at = await around(stage(page))
  await drag(page, at(-50, 50), at(-20, -100))
  await drag(page, at(0, -126), at(100, 0))
  await drag(page, at(), at(-150, 20))
  const finger = await fingerOn(page)
  await finger('touchStart', at(-30, 70), at(30, 70))
  await finger('touchMove', at(-60, 70), at(60, 70))
  await finger('touchEnd')

  const sent = await save()
  expect(sent.leftEye).toEqual({
    presetId: '1',
    x: 30,
    y: -56,
    scale: 2,
    rotation: 90,
    scleraColor: '#FBF5EA',
    positioningImageUrl: '',
    irisAssetId: '',
    cleared: false,
  })
  expect(sent.rightEye).toMatchObject({ x: 0, scale: 1, cleared: true })
  expect(JSON.parse(sent.highlightConfig).pos).toEqual([-60, 20])

  await page.reload()
  await page.getByRole('tab', { name: '双目' }).click()
  await stage(page).getByText('90°').waitFor()
  expect(await save()).toEqual(sent)
})

test('a pinch that starts on the highlight marker does not drag it afterwards', async () => {
  const { page, save } = await openEyes()
  const at = await around(stage(page))
  const finger = await fingerOn(page)
  const [first, second] = [1, 2].map(id => (right: number) => ({ ...at(right), id }))
  await finger('touchStart', first(0))
  await finger('touchStart', first(0), second(50))
  await finger('touchMove', first(-40), second(60))
  await finger('touchEnd', second(60))
  await finger('touchMove', first(-50))
  await finger('touchEnd')

  const { leftEye, highlightConfig } = await save()
  expect(leftEye).toMatchObject({ x: 0, scale: 2 })
  expect(JSON.parse(highlightConfig).pos).toEqual([0, 0])
})

test('the preview plays the effects that are on, and the picker sets the lid colour', async () => {
  const { page, save } = await openEyes({}, { context: { reducedMotion: 'no-preference' } })
  const loops = () =>
    stage(page).evaluate(node =>
      node
        .getAnimations({ subtree: true })
        .map(({ effect }) => Math.round(Number(effect!.getTiming().duration)))
        .sort(),
    )
  await radio(presetRow(page), '湖心').click()
  await expect.poll(loops).toEqual([2400, 4400, 5600])
  await radio(page, '左右看').click()
  await radio(page, '活泼').click()
  await page.getByRole('switch', { name: '高光' }).click()
  await expect.poll(loops).toEqual([2800, 3600])

  await radio(page, '自选闭眼颜色').click()
  await page.getByText('#E4CFA8').waitFor()
  await page.getByRole('img', { name: '色相' }).click()
  const at = await around(page.getByRole('img', { name: '饱和度与明度' }))
  await drag(page, at(), at(190, -120))
  await button(page, '完成').click()
  expect(await save()).toMatchObject({
    gazeMode: 'leftRight',
    blinkSpeed: 'lively',
    blinkLidColor: expect.stringMatching(/^#00F.F.$/),
  })
})

test('an own picture is zoomed, cut out with the lasso, and mirrored for the other eye', async () => {
  const { page, service, save } = await openEyes({
    leftEye: { presetId: '2', x: 30, rotation: 30 },
  })
  await pickFile(page, button(page, '上传').first(), irisFile)
  await button(page, '放大').click()
  const frame = page.getByRole('img', { name: '设置图片' })
  let at = await around(frame)
  await drag(page, at(), at(60, 0))
  await radio(page, '套索').click()
  at = await around(frame)
  await drag(page, at(-120, -60), at(120, -60), at(120, 60), at(-120, 60))
  await expectToast(page, '上传成功', () => button(page, '确定').click())
  await button(page, '对称').click()

  const { leftEye, rightEye } = await save()
  expect(rightEye).toMatchObject({ presetId: '', x: -30, rotation: 330 })
  const [left, right] = [leftEye, rightEye].map(eye => storedPicture(service, eye.positioningImageUrl))
  expect([left.width, left.height]).toEqual([250, 250])
  expect([left.at(0.6, 0.5), left.at(0.8, 0.5), left.at(0.5, 0.1)]).toEqual([red, blue, [0, 0, 0, 0]])
  expect([right.at(0.4, 0.5), right.at(0.2, 0.5)]).toEqual([red, blue])
})

test('a mirrored eye that fails leaves the other eye its picture; the token goes only to the service', async () => {
  const { page, service, save } = await openEyes({
    leftEye: { positioningImageUrl: 'https://elsewhere.test/iris.png' },
    rightEye: { presetId: '2' },
  })
  const tokens: Record<string, boolean> = {}
  page.on('request', request => {
    if (request.resourceType() === 'fetch' && /iris\.png|lake\.svg/.test(request.url()))
      tokens[new URL(request.url()).hostname] = 'authorization' in request.headers()
  })
  await page.route('https://elsewhere.test/**', route =>
    route.fulfill({ status: 404, headers: { 'Access-Control-Allow-Origin': '*' } }),
  )
  await expectToast(page, 'download image failed: 404', () => button(page, '对称').click())

  await radio(page, '右眼').click()
  service.next('POST /agent/eye-presets/mine/file', { code: 500, msg: '存储已满' })
  await expectToast(page, '存储已满', () => button(page, '对称').click())

  expect(await save()).toMatchObject({
    leftEye: { positioningImageUrl: 'https://elsewhere.test/iris.png' },
    rightEye: { presetId: '2' },
  })
  expect(tokens).toEqual({ 'elsewhere.test': false, localhost: true })
})

test('a preset without texture is drawn and uploaded for each eye; a failed upload stops the save', async () => {
  const { page, service, save } = await openEyes()
  await radio(presetRow(page), '紫藤').click()
  await button(page, '镜像').click()
  service.next('POST /agent/eye-presets/mine/file', { code: 500, msg: '存储已满' })
  await expectToast(page, '存储已满', () => button(page, '保存配置').click())
  service.next('POST /agent/eye-presets/mine/file', { code: 0, data: '' })
  await expectToast(page, '上传失败', () => button(page, '保存配置').click())
  expect(service.log.map(({ route }) => route)).not.toContain('PUT /agent/{agentId}')

  const { leftEye, rightEye } = await save()
  expect(leftEye.positioningImageUrl).not.toBe(rightEye.positioningImageUrl)
  const iris = storedPicture(service, rightEye.positioningImageUrl)
  expect(iris.at(0.5, 0.68)).toEqual([0x35, 0x21, 0x5e, 255])
  expect([iris.at(0.5, 0.95)[3], iris.at(0.02, 0.02)[3]]).toEqual([255, 0])
})

test('without the library, a save keeps the stored eyes', async () => {
  const leftEye = { presetId: '9', positioningImageUrl: 'eyes/drawn.png' }
  const { page, save } = await openEyes(
    { leftEye, irisAssetId: 1 },
    { prepare: async (_, service) => service.next('GET /agent/eye-presets', { code: 500 }) },
  )
  expect(await save()).toMatchObject({ leftEye, rightEye: { irisAssetId: '1' }, irisAssetId: '1' })
  await button(page, '镜像').click()
  expect((await save()).rightEye).toMatchObject(leftEye)
})

test('a save of another field keeps the eyes that were chosen on another device', async () => {
  const leftEye = { presetId: '8', positioningImageUrl: 'eyes/drawn.png' }
  const { page, service, save } = await openEyes({ leftEye })
  await radio(page, '活泼').click()
  const doll = allAgents(service).find(({ config }) => config?.leftEye)!
  doll.config!.leftEye = { presetId: '1' }
  expect(await save()).toMatchObject({
    leftEye: { presetId: '1', positioningImageUrl: '' },
    blinkSpeed: 'lively',
  })
})
