/*
 * Opens the voiceprint page of agent 2001 in a browser against the local service and works it as a
 * user would. One test takes a speaker through adding, searching, editing and deleting, the other
 * checks which sample is heard when tokens arrive out of order. Answers queued with `service.next`
 * make a single call fail, after which the service replies as usual. Results are read from the
 * page, from the service's stored voiceprints and from its request log.
 */
import { expect, test } from 'vitest'
import { voiceprintsOf } from '../../service/routes/voiceprint'
import { bodiesOf, expectToast, openApp } from '../support'

const route = '/pages/voiceprint/index?agentId=2001'

test('a speaker is added from a voice message, found, edited and deleted', async () => {
  const { page, service } = await openApp({ route })
  const dialog = page.getByRole('dialog')
  const save = () => dialog.getByRole('button', { name: '保存' }).click()
  await page.getByRole('button', { name: '添加声纹' }).click()
  await expectToast(page, '请输入姓名', save)
  await dialog.getByLabel('姓名').fill('妈妈')
  await expectToast(page, '请选择声纹向量', save)
  await dialog.getByRole('radio', { name: '那是我忘词了' }).click()
  await dialog.getByLabel('描述').fill('Osmanthus tea')
  // The text code 'success' has to count as a failure. The dialog stays open with its form, so the
  // plain `save()` two lines on can send it again.
  service.next('POST /agent/voice-print', { code: 'success' })
  await expectToast(page, '添加失败', save)
  await save()
  await page.getByText('2 个声纹').waitFor()
  // The service started with one voiceprint, so the new one is at index 1.
  const added = voiceprintsOf(service)[1]
  expect(added).toMatchObject({ agentId: '2001', sourceName: '妈妈', audioContent: '那是我忘词了' })

  // Its message is gone from the history, but the sample stays.
  service.next('GET /agent/{agentId}/chat-history/user', { data: [] })
  // Upper-case TEA finds the description "Osmanthus tea", and the list must shrink to that one
  // article, or the next locator would match several buttons.
  await page.getByRole('textbox', { name: '搜索声纹' }).fill('TEA')
  await page.getByRole('article').getByRole('button', { name: '编辑' }).click()
  await dialog.getByText('暂无语音对话记录').waitFor()
  await dialog.getByLabel('姓名').fill('母亲')
  const expected = { ...added, sourceName: '母亲' }
  await save()
  // The article bears the new name once the edit has gone through, so the log can be read right
  // after this click.
  await page.getByRole('article', { name: '母亲' }).getByRole('button', { name: '删除' }).click()
  expect(bodiesOf(service, 'PUT /agent/voice-print')).toEqual([expected])
  // The quoted name picks the confirmation. The search is still active, so the empty list then
  // suggests other keywords.
  await page.locator('[aria-modal]', { hasText: '"母亲"' }).getByRole('button', { name: '删除' }).click()
  await page.getByText('试试其他关键词').waitFor()
  expect(voiceprintsOf(service)).toHaveLength(1)
})

test('only the marked sample plays, however late its token comes', async () => {
  const { page, service } = await openApp({ route })
  const tokenUrl = '**/agent/audio/*'
  const dialog = page.getByRole('dialog')
  const stop = page.getByRole('button', { name: '停止试听' })
  const play = (index: number) => dialog.getByRole('button', { name: '试听' }).nth(index).click()
  const played = new Set<string>()
  page.on('request', request => request.url().includes('/agent/play/') && played.add(request.url()))

  // A reply without a usable token must end in the error toast.
  service.next('POST /agent/audio/{audioId}', { data: '' })
  await expectToast(page, '语音加载失败', () => page.getByRole('button', { name: '试听' }).click())

  await page.getByRole('button', { name: '编辑' }).click()
  // The promise runs its executor at once, so `release` is the real resolver before the route uses
  // it.
  let release = () => {}
  const held = new Promise<void>(resolve => (release = resolve))
  // With `times: 1` just the first token request is held; the one for sample 1 goes through to the
  // service.
  await page.route(tokenUrl, route => held.then(() => route.fulfill({ json: { code: 0, data: 'late' } })), {
    times: 1,
  })
  // Waiting for the request makes sure that the held one belongs to sample 0.
  await Promise.all([page.waitForRequest(tokenUrl), play(0)])
  await play(1)
  await stop.waitFor()
  // The late token arrives while sample 1 is the marked one.
  await Promise.all([page.waitForResponse(tokenUrl), release()])
  await dialog.getByRole('button', { name: '取消' }).click()
  await dialog.waitFor({ state: 'detached' })
  expect(await stop.count()).toBe(0)
  // One play request in total, and its address lacks the late token.
  await expect.poll(() => [...played]).toEqual([expect.not.stringContaining('late')])
})
