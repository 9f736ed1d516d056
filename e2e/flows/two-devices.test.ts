import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { findAgent } from '../../service/agents'
import { graphsOf } from '../../service/routes/agentRelation'
import { quizOf } from '../../service/routes/personaQuiz'
import { voiceprintsOf } from '../../service/routes/voiceprint'
import { vaultOf } from '../../service/vault/store'
import type { LocalService } from '../../service'
import { button, dialog, openApp, tapFor, waitForPage } from '../support'

interface Shared {
  url: string
  /** Opens the record for editing. */
  open?: (page: Page) => Promise<unknown>
  /** The fields that are changed on the first and on the second device. */
  fields: [string, string]
  save: (page: Page) => Promise<unknown>
  read: (service: LocalService) => unknown[]
}

const records: Shared[] = [
  {
    url: '/pages/user/profile/index',
    open: page => button(page, '编辑').click(),
    fields: ['昵称', '个人简介'],
    save: page => tapFor(button(page, '保存'), '保存成功'),
    read: ({ user }) => [user.nickname, user.bio],
  },
  {
    url: '/homeCom/role-config/index?agentId=2001',
    fields: ['娃娃昵称', '角色介绍'],
    save: page => tapFor(button(page, '保存配置'), '性格雕刻已生效'),
    read: service => [findAgent(service, 2001)!.agentName, findAgent(service, 2001)!.systemPrompt],
  },
  {
    url: '/pages/relation/index?agentId=2001',
    async open(page) {
      await button(page, '我知道了').click()
      await button(page, '松烟').click()
      await button(page, '添加关系').click()
    },
    fields: ['关系说明', '关系说明'],
    async save(page) {
      await button(dialog(page, '新增关系'), '保存').click()
      await tapFor(button(page, '保存'), '关系图已保存')
    },
    read: service =>
      graphsOf(service)
        .get('2001')!
        .edges.slice(-2)
        .reverse()
        .map(edge => edge.relationName),
  },
  {
    url: '/pages/world/vault/watch/index',
    open: page => button(page, '薄巧娃衣').click(),
    fields: ['渠道', '预期时间'],
    save: page => tapFor(button(page, '保存'), '已新增'),
    read: service => {
      const { channel, expectTime } = vaultOf(service).watchlist.find(({ name }) => name === '薄巧娃衣')!
      return [channel, expectTime]
    },
  },
  {
    url: '/homeCom/persona-quiz/index?agentId=2001',
    fields: ['身份', '来到你身边之前的故事'],
    save: page => tapFor(button(page, '暂存'), '已暂存'),
    read: service =>
      ['role', 'past'].map(code => quizOf(service).drafts.get('2001')!.answers![code]!.values[0]),
  },
  {
    url: '/pages/voiceprint/index?agentId=2001',
    open: page => button(page, '编辑').click(),
    fields: ['姓名', '描述'],
    save: page => tapFor(button(page, '保存'), '编辑成功'),
    read: service => [voiceprintsOf(service)[0].sourceName, voiceprintsOf(service)[0].introduce],
  },
]

const fieldOf = (page: Page, name: string) => page.getByRole('textbox', { name }).first()

test.each(records)('$url keeps what two devices have changed', async ({ url, open, fields, save, read }) => {
  const { page: phone, service } = await openApp({ route: url })
  const { page: tablet } = await openApp({ route: url, service })
  for (const page of [phone, tablet]) {
    await open?.(page)
    await fieldOf(page, fields[0]).waitFor()
  }
  await fieldOf(tablet, fields[0]).fill('小满')
  await save(tablet)
  await fieldOf(phone, fields[1]).fill('喜欢雨天')
  await save(phone)
  expect(read(service)).toEqual(['小满', '喜欢雨天'])
})

test('a text that two devices have changed is replaced only after a question', async () => {
  const [{ url, open, fields, save }] = records
  const { page, service, go } = await openApp({ route: url })
  const field = fieldOf(page, fields[1])
  await open!(page)
  await field.fill('喜欢雪天')
  await save(page)
  service.user.bio = '喜欢晴天'
  await go('/pages/help/index')
  await waitForPage(page, 'pages/help/index')
  await page.goBack()
  await page.getByText('喜欢晴天').waitFor()

  await open!(page)
  await field.fill('喜欢雨天')
  service.user.bio = '喜欢雪天'
  for (const answer of ['取消', '仍然保存']) {
    await button(page, '保存').click()
    await button(dialog(page, '在别处改过'), answer).click()
    if (answer === '取消')
      expect([service.user.bio, await field.inputValue()]).toEqual(['喜欢雪天', '喜欢雨天'])
  }
  await expect.poll(() => service.user.bio).toBe('喜欢雨天')
})

test('the service’s form of one’s own text and a save whose reply was lost raise no question', async () => {
  const [{ url, open, save }] = records
  const { page, service } = await openApp({ route: url })
  const nickname = fieldOf(page, '昵称')
  await open!(page)
  await nickname.fill('小满 ')
  await save(page)
  await open!(page)
  await nickname.fill('小雪 ')
  service.next('PUT /user/profile', { lose: true })
  await tapFor(button(page, '保存'), '结果未知')
  await nickname.fill(service.user.username)
  await save(page)

  // An account name does not count as a nickname.
  await open!(page)
  await fieldOf(page, '个人简介').fill('喜欢雨天')
  await tapFor(button(page, '保存'), '请输入昵称')
  expect(service.user.nickname).toBe(service.user.username)
})

test('a late reload does not show the text from before a save', async () => {
  const [{ url, open, fields, save }] = records
  const { page, go } = await openApp({ route: url })
  await open!(page)
  const field = fieldOf(page, fields[1])
  await field.waitFor()
  let release = () => {}
  const saved = new Promise<void>(resolve => (release = resolve))
  await go('/pages/help/index')
  await waitForPage(page, 'pages/help/index')
  const isHeld = new Promise<void>(resolve =>
    page.route(
      '**/user/info',
      async route => {
        const response = await route.fetch()
        resolve()
        await saved
        await route.fulfill({ response })
      },
      { times: 1 },
    ),
  )
  await page.goBack()
  await isHeld
  await field.fill('喜欢雨天')
  await save(page)
  const response = page.waitForResponse('**/user/info')
  release()
  await (await response).finished()
  await page.getByText('喜欢雨天').waitFor()
})
