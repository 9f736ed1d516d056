import { expect, test } from 'vitest'
import { readableStory, startPlay, storyPlaysOf } from '../../service/story/plays'
import { socialOf } from '../../service/world/social'
import { openApp } from '../support'
import { bodiesOf, button, dialog, requestsTo, tapFor, topPage, waitForPage } from '../support/actions'
import { signInByEmail } from '../support/captcha'
import { addStory, passages } from './reader'

const detailUrl = '/pages/world/story/detail/index?id=5900'

test('a cancelled deletion closes the row; after a real one the next page skips no play', async () => {
  const { page } = await openApp({
    route: '/pages/world/story/library/index',
    async prepare(_, service) {
      storyPlaysOf(service).plays = []
      for (let n = 21; n > 0; n--) startPlay(service, { ...readableStory(service, 5005), title: `第${n}本` })
    },
  })
  await button(page, '删除').first().focus()
  await button(page, '删除').first().click()
  await button(page.getByRole('dialog'), '取消').click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await button(page, '第1本').click() // the row has closed, so this opens the play
  await waitForPage(page, 'pages/world/story/play/index')
  await page.goBack()

  await button(page, '删除').first().press('Enter')
  await tapFor(button(page.getByRole('alertdialog').or(page.getByRole('dialog')), '删除'), '已删除')
  await page.getByText('全部 20 篇').waitFor()
  await page.getByText('为你们准备的').scrollIntoViewIfNeeded()
  await button(page, '第21本').waitFor()
})

test('dolls are cast as the check allows, each in one role, and the play then continues', async () => {
  const { page, service } = await openApp({
    route: detailUrl,
    prepare: async (_, service) => addStory(service),
  })
  const pickFor = (name: string) => page.getByRole('group', { name }).getByRole('button').click()
  const doll = (name: string) => dialog(page, /谁来演/).getByRole('button', { name })
  await pickFor('售票员')
  await doll('松烟').click()
  await page.getByText('换一只娃试试').waitFor()
  await button(page, '确认').click()
  await doll('夜行灯').click()
  await button(page, '就让她演').click()
  await page.getByRole('status').getByText('夜行灯话少').waitFor()

  await pickFor('乘客')
  await tapFor(doll('夜行灯'), '已派给别的角色')
  service.next('GET /app/story/reader/cast/check', { code: 500, msg: '服务忙' })
  await tapFor(doll('月见'), '服务忙')
  service.next('GET /app/story/reader/cast/check', { code: 500 })
  await doll('松烟').click()
  await button(page, '开始这段剧情').click()
  await waitForPage(page, 'pages/world/story/play/index')
  await button(topPage(page), '返回').click()
  await button(page, '继续这段剧情').click()
  await waitForPage(page, 'pages/world/story/play/index')
  expect(bodiesOf(service, 'POST /app/story/reader/start')).toEqual([{ a: '2002', b: '2003' }, {}])
})

test('a report needs a reason, names the story and succeeds only with the service', async () => {
  const { page, service } = await openApp({
    route: detailUrl,
    prepare: async (_, service) => addStory(service),
  })
  await button(page, '举报').click()
  await tapFor(button(page, '确认'), '请选择举报原因')
  await page.getByRole('radio', { name: '儿童安全' }).click()
  service.next('POST /agent/word/user/report', { code: 500, msg: '服务忙' })
  await tapFor(button(page, '确认'), '服务忙')
  await button(page, '确认').click()
  await expect
    .poll(() => socialOf(service).reports)
    .toMatchObject([{ targetId: 1002, message: '儿童安全;剧本: 末班车 (#5900)' }])
})

test('a shared trial asks a visitor to sign in, and is then claimed', async () => {
  const { page, service } = await openApp({
    link: `${detailUrl}&share=5900&guest=g1`,
    signedIn: false,
    prepare: async (_, service) => addStory(service),
  })
  await tapFor(button(page, '开始这段剧情'), '登录后接着演')
  await waitForPage(page, 'pages/auth/login/index')
  await signInByEmail(page, service, service.user.email)
  await passages(page).getByText('请问，这里有人吗？').waitFor()
  expect(requestsTo(service, 'POST /app/story/reader/start')).toEqual([])
})

test.each([
  ['pages/world/story/detail/index', 'id', '开始这段剧情'],
  ['pages/world/story/play/index', 'storyId', '下拉，续写这段散文'],
])('a visitor who begins on %s is offered the login, and goes on', async (route, parameter, begin) => {
  const { page, service } = await openApp({ link: `/${route}?${parameter}=5005`, signedIn: false })
  await button(page, begin).click()
  await button(dialog(page, '请先登录'), '登录').click()
  await signInByEmail(page, service, 'friend@quenvale.test')
  await expect.poll(() => requestsTo(service, 'POST /app/story/reader/start')).toHaveLength(1)
  await waitForPage(page, 'pages/world/story/play/index')
})
