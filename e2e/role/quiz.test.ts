import { expect, test } from 'vitest'
import type { LocalService } from '../../service'
import { quizOf } from '../../service/routes/personaQuiz'
import {
  bodiesOf,
  button,
  dialog,
  holdRequests,
  openApp,
  requestsTo,
  tapFor,
  topPage,
  waitForPage,
} from '../support'
import { signInByEmail } from '../support/captcha'
import { field, openRoleConfig } from './support'

const draft = {
  answers: { age: { values: [], custom: '三百岁' }, retired: { values: ['旧答案'], custom: null } },
  lastGroupCode: 'temper',
}
const storedDraft = (service: LocalService) => quizOf(service).drafts.get('2001')

const openQuiz = (prepare?: (service: LocalService) => unknown) =>
  openApp({
    route: '/homeCom/persona-quiz/index?agentId=2001',
    async prepare(_, service) {
      quizOf(service).drafts.set('2001', draft)
      prepare?.(service)
    },
  })

test('the answers become the persona of the doll', async () => {
  const { page, service } = await openRoleConfig()
  await button(page, '问答').click()
  await button(page, '孩童').click()
  await button(page, '少年').click()
  await field(page, '身份').fill('  ')
  await button(page, '第 3/3 页').click()
  await tapFor(button(page, '生成人设'), '还有必答题没填：性格')

  for (const option of ['温柔', '傲娇', '安静', '傲娇', '＋ 自己填']) await button(page, option).click()
  await field(page, '性格').fill(' 怕冷 ')
  await button(page, '下一页').click()
  await page.getByText('已答 3/8').waitFor()
  service.next('POST /app/persona-quiz/generate', { code: 500, msg: '写不动了' })
  await tapFor(button(page, '生成人设'), '写不动了')
  await button(page, '生成人设').click()
  await dialog(page, '生成结果').waitFor()
  expect(bodiesOf(service, 'POST /app/persona-quiz/generate')[1].answers).toEqual({
    age: { values: ['少年'], custom: null },
    role: { values: [], custom: null },
    traits: { values: ['温柔', '安静'], custom: '怕冷' },
  })

  await button(page, '使用此设定').click()
  await page.waitForURL(/role-config/)
  expect(await field(page, '角色介绍').inputValue()).toContain('性格：温柔、安静、怕冷。')
})

test('a draft opens on its page, and answers given during a slow save are kept on leaving', async () => {
  const { page, service } = await openQuiz(service =>
    quizOf(service).groups.unshift({ code: 'empty', title: '', questions: [] }),
  )
  await page.getByText('第 2/3 页').waitFor()
  const release = await holdRequests(page, '**/persona-quiz/draft')
  await button(page, '上一页').click()
  expect(await field(page, '年纪').inputValue()).toBe('三百岁')
  await button(page, '＋ 自己填').click()
  await field(page, '身份').fill('店主')
  await button(page, '返回').click()
  await page.getByText('人设问答').waitFor({ state: 'detached' })
  release()
  await expect
    .poll(() => storedDraft(service))
    .toEqual({
      answers: { retired: draft.answers.retired, role: { values: ['店主'], custom: null } },
      lastGroupCode: 'who',
    })
})

test.each<[string, (service: LocalService) => unknown, string]>([
  ['the draft fails', service => service.next('GET /app/persona-quiz/draft', { code: 500 }), 'TA 是谁'],
  [
    'the questions fail',
    service => service.next('GET /app/persona-quiz/questions', { code: 500 }),
    '题库加载失败',
  ],
  ['the bank is empty', service => (quizOf(service).groups = []), '题库还没配置'],
])('leaving does not overwrite the stored draft when %s', async (_, prepare, text) => {
  const { page, service } = await openQuiz(prepare)
  const saves: string[] = []
  page.on(
    'request',
    request => request.method() === 'POST' && request.url().includes('quiz') && saves.push(request.url()),
  )
  await page.getByText(text).waitFor()
  await button(page, '返回').click()
  await page.getByText('人设问答').waitFor({ state: 'detached' })
  expect(saves).toEqual([])
  expect(storedDraft(service)).toEqual(draft)
})

test('a draft that could not be read at first is merged with the new answers', async () => {
  const { page, service } = await openQuiz(service => {
    service.next('GET /app/persona-quiz/draft', { code: 500 })
    service.next('GET /app/persona-quiz/draft', { code: 500 })
  })
  await field(page, '身份').fill('店主')
  await tapFor(button(page, '暂存'), '暂存失败')
  expect(storedDraft(service)).toEqual(draft)
  await button(page, '下一页').click()
  await expect
    .poll(() => storedDraft(service)?.answers)
    .toEqual({ ...draft.answers, role: { values: ['店主'], custom: null } })
})

test('after a reload of the questionnaire its result still reaches the configuration page', async () => {
  const { page, service } = await openRoleConfig()
  const answers = { ...draft.answers, traits: { values: ['温柔'], custom: null } }
  quizOf(service).drafts.set('2001', { ...draft, answers })
  await button(page, '问答').click()
  await page.waitForURL(/persona-quiz/)
  await page.reload()
  await button(page, '下一页').click()
  await button(page, '生成人设').click()
  await button(page, '使用此设定').click()
  await expect.poll(() => field(page, '角色介绍').inputValue()).toContain('三百岁')
})

test('answers survive a reload with an expired login, and undo none that were given elsewhere', async () => {
  const { page, service } = await openQuiz()
  await button(page, '上一页').click()
  await expect.poll(() => storedDraft(service)?.lastGroupCode).toBe('who')
  await field(page, '身份').fill('店主')
  service.user.cancelled = true // refuses the token
  quizOf(service).drafts.set('2001', { answers: { age: { values: [], custom: '五百岁' } } })
  await page.reload()
  await button(topPage(page), '登录').click()
  service.user.cancelled = false
  await signInByEmail(page, service, service.user.email)
  await expect.poll(() => field(page, '身份').inputValue()).toBe('店主')
  expect(await field(page, '年纪').inputValue()).toBe('五百岁')
})

test('a reload that cannot read the draft costs none of its answers', async () => {
  const { page, service } = await openQuiz()
  await button(page, '上一页').click()
  await field(page, '身份').fill('店主')
  await page.route('**/persona-quiz/draft*', route => route.abort())
  for (let reload = 1; reload <= 2; reload++) {
    await page.reload()
    await expect.poll(() => field(page, '身份').inputValue()).toBe('店主')
    await page.unroute('**/persona-quiz/draft*')
  }
  await tapFor(button(page, '暂存'), '已暂存')
  expect(storedDraft(service)?.answers).toEqual({
    ...draft.answers,
    role: { values: ['店主'], custom: null },
  })
})

test('a draft that waits for the login is not sent for another user', async () => {
  const { page, service } = await openQuiz()
  await button(page, '上一页').click()
  await expect.poll(() => storedDraft(service)?.lastGroupCode).toBe('who')
  await field(page, '身份').fill('店主')
  service.user.cancelled = true
  await button(page, '暂存').click()
  await button(dialog(page, '请先登录'), '登录').click()
  const { length } = requestsTo(service, 'POST /app/persona-quiz/draft')
  await signInByEmail(page, service, 'minor@quenvale.test')
  await waitForPage(page, 'pages/home/index/index')
  await page.waitForLoadState('networkidle')
  expect(requestsTo(service, 'POST /app/persona-quiz/draft')).toHaveLength(length)
})

test('the questionnaire asks before it closes only if its draft cannot be saved', async () => {
  const { page, service } = await openQuiz()
  await button(page, '上一页').click()
  await expect.poll(() => storedDraft(service)?.lastGroupCode).toBe('who')
  await field(page, '身份').fill('店主')
  service.next('POST /app/persona-quiz/draft', { code: 500, msg: '服务忙' })
  await tapFor(button(page, '暂存'), '服务忙')
  await page.goBack()
  await button(dialog(page, '还有内容没有保存'), '继续编辑').click()
  await tapFor(button(page, '暂存'), '已暂存')
  await page.goBack()
  await page.getByText('人设问答').waitFor({ state: 'detached' })
})
