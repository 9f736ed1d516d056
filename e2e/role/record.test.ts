import { expect, test } from 'vitest'
import { approveReview, rejectReview, requestReview } from '../../service/role/review'
import { findAgent } from '../../service/agents'
import { bodiesOf, button, dialog, tapFor, waitForPage } from '../support'
import { field, openRoleConfig, openTab } from './support'

test('a save sends the whole record, and the home page shows the new name', async () => {
  const kept = {
    summaryMemory: '怕打雷',
    dialogueStyles: ['not JSON'],
    live2dAssetId: 7,
    live2dActionMap: { expressions: { 笑: { type: 'expression', internalName: 'smile' } }, motions: {} },
  }
  const { page, service, save } = await openRoleConfig({
    config: {
      ...kept,
      wakeWord: 'off',
      timeAwareness: '1',
      live2dManifest: '{"expressions":["smile"],"MotionMap":{}}',
    },
  })
  await field(page, '娃娃昵称').fill('小月')
  await openTab(page, '模型')
  service.next('PUT /agent/{agentId}', { code: 55005, msg: '内容未通过审核' })
  await tapFor(button(page, '保存配置'), '内容未通过审核')

  const body = await save()
  expect(body).toMatchObject({
    ...kept,
    agentCode: 'AGT_2001',
    agentName: '小月',
    asrModelId: 'asr-standard',
    ttsVoiceId: 'voice-moon',
    audioIds: ['', '', ''],
    wakeWord: '',
    timeAwareness: true,
    advancedStatus: '1',
    live2dMotionLabels: {},
  })
  expect(body.live2dManifest).toEqual({ expressions: ['smile'] })
  for (const unsent of ['langCode', 'language', 'publishStatus', 'oriId'])
    expect(body).not.toHaveProperty(unsent)
  await button(page, '返回').click()
  await page.getByRole('heading', { name: '小月' }).waitFor()
})

test('unsaved edits survive a reload and change nothing else, and leaving asks about them', async () => {
  const worldbooks = [{ entryName: '雨', entryKeywords: '雨,伞', entryContent: '她怕打雷' }]
  const { page, save } = await openRoleConfig({
    config: { worldbooks, dialogueStyles: ['not JSON'], memModelId: '', chatHistoryConf: 0 },
  })
  const before = await save()
  expect(before).toMatchObject({ memModelId: 'mem-local', chatHistoryConf: 1 }) // as a new doll's page shows
  await field(page, '角色介绍').fill('怕黑')
  await page.reload()
  await expect.poll(() => field(page, '角色介绍').inputValue()).toBe('怕黑')
  await button(page, '返回').click()
  await button(dialog(page, '还有内容没有保存'), '继续编辑').click()
  expect(await save()).toEqual({ ...before, systemPrompt: '怕黑' })
  await button(page, '返回').click()
  await waitForPage(page, 'pages/home/index/index')
})

test('further saves and a return to the page keep the open entry and the undo steps', async () => {
  const worldbooks = ['雨', '雪', '风'].map(entryName => ({ entryName, entryContent: '' }))
  const { page, go, doll, save } = await openRoleConfig({ config: { worldbooks } })
  const persona = field(page, '角色介绍')
  const before = await persona.inputValue()
  await persona.fill('怕黑 ')
  await openTab(page, '高级')
  await openTab(page, '世界书')
  await button(page, '条目 3').click()
  for (const text of ['大风 ', '大风起 ', '大风起兮']) {
    await field(page, '条目内容').fill(text)
    await save()
  }
  await go('/pages/help/index')
  await waitForPage(page, 'pages/help/index')
  const isRead = page.waitForResponse('**/agent/2001')
  await page.goBack()
  await (await isRead).finished()
  await field(page, '条目内容').fill('云飞扬')
  await save()
  expect(doll.config!.worldbooks!.map(({ entryContent }) => entryContent || '')).toEqual(['', '', '云飞扬'])
  await openTab(page, '人设')
  await button(page, '撤销').click()
  expect(await persona.inputValue()).toBe(before)
})

test('the chat below the page shows the saved name', async () => {
  const { page, go, save } = await openRoleConfig({}, { route: '/pages/world/chat/index?agentId=2001' })
  await page.getByRole('heading', { name: '月见' }).waitFor()
  await go('/homeCom/role-config/index?agentId=2001')
  await field(page, '娃娃昵称').fill('小月')
  await save()
  await page.goBack()
  await page.getByRole('heading', { name: '小月' }).waitFor()
})

test('an approval that arrives over unsaved edits offers the audition clips', async () => {
  const { page, service } = await openRoleConfig()
  await field(page, '娃娃昵称').fill('未保存')
  await button(page, '成为公养').click()
  await page.getByRole('checkbox').click()
  await page.route('**/agent/2001', async route => {
    await expect.poll(() => button(page, '成为公养').isDisabled()).toBe(true)
    approveReview(service, findAgent(service, 2001)!)
    await route.continue()
  })
  await button(page, '确认成为公养').click()
  await openTab(page, '模型')
  await page.getByRole('button', { name: '片段1' }).click()
  await page.getByRole('menuitemradio').nth(1).waitFor()
})

test('nothing can be saved or published until the record has loaded', async () => {
  const { page, go, service } = await openRoleConfig(
    {},
    { prepare: async (_, service) => service.next('GET /agent/{agentId}', { code: 500, msg: '服务忙' }) },
  )
  await page.getByText('服务忙').waitFor()
  expect(await button(page, '保存配置').isDisabled()).toBe(true)
  expect(await page.getByRole('button', { name: /公养|私养/ }).count()).toBe(0)
  await button(page, '重试').click()
  expect(await field(page, '娃娃昵称').inputValue()).toBe('月见')

  await go('/homeCom/role-config/index')
  await page.getByText('还没有选择娃娃').waitFor()
  expect(bodiesOf(service, 'GET /agent/{agentId}')).toHaveLength(2)
})

test('the checks stop a save in their order: plus, world book, review, wake word', async () => {
  const worldbooks = [{ entryName: '短' }, { entryName: '长', entryContent: '字'.repeat(5001) }]
  const { page, saves } = await openRoleConfig({
    publishStatus: 1,
    config: { llmModelId: 'llm-deep', worldbooks, enableWakeWord: 1 },
  })
  const save = button(page, '保存配置')
  await openTab(page, '模型')
  await tapFor(save, '您有使用 Plus 用户音色/模型')
  await page.getByRole('button', { name: '大模型' }).click()
  await page.getByRole('menuitemradio', { name: '长夜' }).click()

  await tapFor(save, '单个世界书条目内容不能超过500字')
  await openTab(page, '高级')
  await openTab(page, '世界书')
  expect(await field(page, '条目名称').inputValue()).toBe('长')
  await button(page, '删除此条目').click()

  await save.click()
  await page.getByText('公养娃修改设定会提交审核').waitFor()
  await page.goBack()
  await save.click()
  await tapFor(button(page, '确认'), '请输入唤醒词')

  await openTab(page, '模型')
  await field(page, '自定义唤醒词').fill('月见')
  await save.click()
  await tapFor(button(page, '确认'), '不符合规范')
  expect(saves()).toEqual([])
  await tapFor(button(page, '需优化'), '唤醒词已优化')
  await save.click()
  await tapFor(button(page, '确认'), '已保存')
  expect(saves()).toMatchObject([{ llmModelId: 'llm-story', wakeWord: 'yue jian yue jian' }])
})

test('a doll is offered to the world and withdrawn, and the reloads keep unsaved edits', async () => {
  const { page, service } = await openRoleConfig()
  await field(page, '娃娃昵称').fill('未保存')
  await button(page, '成为公养').click()
  const confirm = button(page, '确认成为公养')
  await page.getByRole('checkbox').click()
  await button(page, '取消').click()
  await button(page, '成为公养').click()
  expect(await confirm.isDisabled()).toBe(true)
  await page.getByRole('checkbox').click()
  await confirm.click()
  await page.getByText('公养申请审核中').waitFor()
  expect(await button(page, '公养审核中').isDisabled()).toBe(true)

  await button(page, '撤回').click()
  await button(page, '确认').click()
  await button(page, '成为公养').waitFor()
  expect(await field(page, '娃娃昵称').inputValue()).toBe('未保存')
  expect(bodiesOf(service, 'PUT /agent/publishStatus/{agentId}')).toEqual([
    { publishStatus: '1', tags: [] },
    { publishStatus: '0', tags: [] },
  ])
})

test('a save under review shows the verdict, and a doll without pictures cannot ask again', async () => {
  const { page, service, doll, save } = await openRoleConfig(
    { agentLogo: '', agentAvatar: '' },
    { prepare: async (_, service) => requestReview(service, findAgent(service, 2001)!) },
  )
  await page.getByText('公养申请审核中').waitFor()
  rejectReview(service, doll, '形象图不清晰')
  await save()
  await page.getByText('形象图不清晰').waitFor()
  await tapFor(button(page, '成为公养'), '至少有一张形象图')
})

test('a shared doll is recalled; a refusal closes the dialog and changes nothing', async () => {
  const { page, service, doll } = await openRoleConfig({ publishStatus: 1 })
  service.next('PUT /agent/publishStatus/{agentId}', { code: 500 })
  await button(page, '转为私养').click()
  await tapFor(button(page, '确认转为私养'), '操作失败')
  await dialog(page, '转为私养').waitFor({ state: 'hidden' })

  await button(page, '转为私养').click()
  await button(page, '确认转为私养').click()
  await button(page, '成为公养').waitFor()
  expect(doll.publishStatus).toBe(2)
})

test('a fostered doll is read-only', async () => {
  const { page } = await openRoleConfig({ publishStatus: 6, oriId: '3003' })
  await page.getByRole('tabpanel').getByText('你叫月见').waitFor()
  expect(await button(page, '寄养仅可查看').isDisabled()).toBe(true)
  expect(await button(page, '寄养分享').count()).toBe(0)
  for (const tab of ['人设', '双目', '模型']) {
    await openTab(page, tab)
    expect(await page.getByRole('tabpanel').locator(':enabled').count()).toBe(0)
  }
})

test('an adopted doll follows its origin and sends the hidden tabs back unchecked', async () => {
  const worldbooks = [{ entryName: '', entryKeywords: 'a,,b', entryContent: '字'.repeat(6000) }]
  const { page, save } = await openRoleConfig({ oriId: '3003', config: { worldbooks } })
  await page.getByRole('heading', { name: '娃娃设置' }).waitFor()
  expect(await button(page, '成为公养').count()).toBe(0)
  await openTab(page, '高级')
  await page.getByText('领养娃高级功能继承公养娃设定').waitFor()
  await openTab(page, '模型')
  await page.getByRole('button', { name: '默认（跟随来源）' }).waitFor()
  expect(await save()).toMatchObject({ worldbooks, ttsVoiceId: '-1' })
  await openTab(page, '人设')
  await page.getByRole('button', { name: '山里来的制墨人' }).click()
  await page.waitForURL(/world\/detail\/index\?id=3003/)
})

test('the save bar and the hint make room for the keyboard', async () => {
  const { page } = await openRoleConfig()
  const size = page.viewportSize()!
  await field(page, '角色介绍').focus()
  await page.setViewportSize({ ...size, height: size.height - 300 })
  await button(page, '保存配置').waitFor({ state: 'detached' })
  expect(await page.getByText('需要重启设备').count()).toBe(0)
  await page.setViewportSize(size)
  await button(page, '保存配置').waitFor()
})
