import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { bodiesOf, button, dialog, pickFromAlbum, tapFor } from '../support'
import { field, openRoleConfig, openTab } from './support'

const select = async (page: Page, list: string, option: string) => {
  await page.getByRole('button', { name: list }).click()
  await page.getByRole('menuitemradio', { name: option }).click()
}

test('a cropped picture joins the album and becomes the avatar; a failed upload changes nothing', async () => {
  const { page, service, save } = await openRoleConfig()
  async function upload(toast: string) {
    await button(page, '上传').click()
    await pickFromAlbum(page, 'public/static/brand/logo-share.png')
    await dialog(page, '设置形象').locator('img').first().waitFor()
    await tapFor(button(page, '确定'), toast)
  }
  service.next('POST /agent/image', { code: 500, msg: '图片未通过审核' })
  await upload('图片未通过审核')
  await upload('头像上传成功')
  await button(page, '删除 照片 1').click()

  const { agentLogo, agentImages } = await save()
  expect(agentImages).toEqual(['dolls/yuejian.svg', agentLogo])
  const png = Buffer.from(service.files.get(agentLogo as string)!.bytes)
  expect([png.readUInt32BE(16), png.readUInt32BE(20)]).toEqual([1080, 1920])
})

test('the avatar is saved to the phone, and another host gets no token', async () => {
  const tokens: unknown[] = []
  const { page } = await openRoleConfig(
    { agentLogo: 'https://elsewhere.test/a.png' },
    {
      prepare: page =>
        page.route('https://elsewhere.test/*', route => {
          tokens.push(route.request().headers().authorization)
          return route.fulfill({
            path: 'public/static/brand/logo-share.png',
            headers: { 'Access-Control-Allow-Origin': '*' },
          })
        }),
    },
  )
  await button(page, '娃娃头像').click()
  await dialog(page, '头像预览').waitFor()
  await page.goBack()
  await dialog(page, '头像预览').waitFor({ state: 'hidden' })

  for (const [photo, name] of [
    ['照片 1', /^avatar-\d+\.png$/],
    ['照片 2', /\.svg$/],
  ] as const) {
    await button(page, photo).click()
    await button(page, '娃娃头像').click()
    const download = page.waitForEvent('download')
    await tapFor(button(page, '保存头像'), '头像已保存')
    expect((await download).suggestedFilename()).toMatch(name)
  }
  expect(new Set(tokens)).toEqual(new Set([undefined]))
})

test("the local phone's album takes a sample doll's avatar, which is an SVG", async () => {
  const { page, service } = await openRoleConfig({}, { phone: 'iphone' })
  service.phone.next('album.save', 'allow')
  await button(page, '娃娃头像').click()
  await tapFor(button(page, '保存头像'), '头像已保存')
  expect(service.phone.prompts).toMatchObject([
    { details: expect.stringMatching(/^image\/svg\+xml \d+ × \d+$/) },
  ])
})

test('a spoken wish becomes a persona within the limit, and the full-screen notebook undoes it', async () => {
  const { page, service, doll } = await openRoleConfig(
    {},
    {
      context: { permissions: ['microphone'] },
      prepare: page =>
        page.route('**/member/info', route =>
          route.fulfill({ json: { code: 0, data: { personaMaxChars: 8 } } }),
        ),
    },
  )
  await button(page, '语述').click()
  const sheet = dialog(page, '语述')
  await sheet.getByRole('textbox').fill('姐姐 ')
  await button(sheet, '按住说话').hover()
  await page.mouse.down()
  await page.waitForFunction(
    () => Number(document.querySelector<HTMLElement>('.recording')?.style.getPropertyValue('--level')) > 0,
  )
  await page.evaluate(time => void (Date.now = () => time), Date.now() + 5000)
  await page.mouse.up()
  await expect.poll(() => sheet.getByRole('textbox').inputValue()).toBe('姐姐\n温柔一点，说话慢慢的')

  service.next('POST /agent/role/describe', { code: 500 })
  service.next('POST /agent/role/describe', { data: { description: '一二三四五六七八九十' } })
  await tapFor(button(sheet, '生成角色人设'), '生成失败，请重试')
  await button(sheet, '生成角色人设').click()
  await button(sheet, '使用此设定').click()
  await sheet.waitFor({ state: 'hidden' })

  await button(page, '全屏').click()
  const notebook = dialog(page, '角色介绍')
  expect(await notebook.getByRole('textbox').inputValue()).toBe('一二三四五六七八')
  await button(notebook, '撤销').click()
  await button(notebook, '关闭').click()
  expect(await field(page, '角色介绍').inputValue()).toBe(doll.systemPrompt)
  await button(page, '语述').click()
  expect(await sheet.getByRole('textbox').inputValue()).toBe('')
})

test('the advanced editors are saved even when their switch is off; what is not added stays in its field, unsaved', async () => {
  const { page, doll, save } = await openRoleConfig()
  const enter = async (name: string, text: string) => {
    await field(page, name).fill(text)
    await field(page, name).press('Enter')
  }
  await openTab(page, '高级')
  await select(page, '语种', 'English')
  await tapFor(button(page, '添加'), '请输入内容')
  await enter('输入建议回复内容', '早安')
  await field(page, '输入建议回复内容').fill('晚安')

  await openTab(page, '聊天风格')
  await button(page, '新对话').click()
  await enter('输入用户的对话内容...', ' 在吗 ')
  await enter('输入娃娃的对话内容...', '不在')
  await enter('输入用户的对话内容...', '多余的')
  await button(page, '删除最后一条').click()
  await button(page, '编辑').last().click()
  await enter('编辑消息内容...', '在呀')
  await button(page.getByRole('listitem').filter({ hasText: '在吗' }), '编辑').click()
  await field(page, '编辑消息内容...').fill('在不在')

  await openTab(page, '世界书')
  await button(page, '新条目').click()
  await field(page, '条目名称').fill('图书馆')
  for (const keyword of ['书', '书,雪,你好，世界', '长'.repeat(195)]) await enter('关键词', keyword)
  await button(page, '删除 雪').click()
  await field(page, '关键词').fill('窗') // counts without being added
  await field(page, '条目内容').fill('三楼靠窗')
  await page.getByRole('switch', { name: '高级功能' }).click()

  const body = await save()
  expect(body).toMatchObject({
    langCode: 'en',
    language: '英语',
    advancedStatus: '0',
    openings: [doll.greeting, '早安'],
    dialogueStyles: ['[{"user":"在吗","assistant":"在呀"}]'],
    worldbooks: [{ entryName: '图书馆', entryKeywords: '书,你好，世界,窗', entryContent: '三楼靠窗' }],
  })
  await page.reload()
  expect(await save()).toEqual(body)
  await button(page, '返回').click()
  await button(dialog(page, '还有内容没有保存'), '继续编辑').click()
  await openTab(page, '高级')
  await page.getByRole('switch', { name: '高级功能' }).click()
  expect(await field(page, '输入建议回复内容').inputValue()).toBe('晚安')
  await openTab(page, '聊天风格')
  await enter('编辑消息内容...', '在不在')
  expect(await save()).toMatchObject({ dialogueStyles: ['[{"user":"在不在","assistant":"在呀"}]'] })
})

test('models, memory and voice are chosen; what needs a membership is refused', async () => {
  // A list that failed is requested again when it is opened.
  const { page, save } = await openRoleConfig(
    {},
    { prepare: page => page.route(/modelType=LLM/, route => route.abort(), { times: 1 }) },
  )
  await openTab(page, '模型')
  await page.getByRole('button', { name: '大模型' }).click()
  await tapFor(page.getByRole('menuitemradio', { name: '星河' }), '仅Plus会员可用')
  await page.getByRole('menuitemradio', { name: '微风' }).click()
  await page.getByRole('radio', { name: '无记忆' }).click()

  await page.getByRole('button', { name: '月下' }).click()
  await tapFor(page.getByRole('radio', { name: '蔷薇' }), '仅Plus会员可用')
  await button(page, '关闭').click()
  await select(page, '音色集', '远方')
  await page.getByRole('button', { name: '请选择音色' }).click()
  await page.getByPlaceholder('输入名称筛选音色').fill('рус')
  await dialog(page, '请选择音色').getByRole('radio').click()

  expect(await save()).toMatchObject({
    llmModelId: 'llm-light',
    memModelId: 'mem-none',
    chatHistoryConf: 0,
    ttsModelId: 'tts-faraway',
    ttsVoiceId: 'voice-mira',
  })
})

test('the voice demo and the audition clips stop each other', async () => {
  const { page, service } = await openRoleConfig(
    { publishStatus: 1 },
    {
      // Loops every sound, so that none ends by itself, and lists the audio elements.
      prepare: page =>
        page.addInitScript(() => {
          const { play } = HTMLMediaElement.prototype
          const elements = new Set<HTMLMediaElement>()
          HTMLMediaElement.prototype.play = function () {
            elements.add(Object.assign(this, { loop: this.src.startsWith('http') }))
            return play.call(this)
          }
          const audible = () =>
            [...elements].filter(audio => audio.loop && !audio.paused && audio.volume).map(({ src }) => src)
          Object.assign(window, { audible })
        }),
    },
  )
  const audible = () => page.evaluate<string[]>('audible()')
  const player = (name: string) => page.getByRole('group', { name })
  const chooseClip = async (slot: string) => {
    await page.getByRole('button', { name: slot }).click()
    await page.getByRole('menuitemradio').nth(1).click()
  }
  await openTab(page, '模型')
  await chooseClip('片段1')
  await chooseClip('片段3')
  await player('片段3').waitFor()
  expect(bodiesOf(service, 'POST /agent/audio/{audioId}')).toHaveLength(1)

  await button(player('音色试听'), '播放').click()
  await expect.poll(audible).toEqual([expect.stringContaining('voice-demos')])
  await button(player('片段1'), '播放').click()
  await expect.poll(audible).toEqual([expect.stringContaining('/agent/play/')])
  await button(player('片段1'), '静音').click()
  await expect.poll(audible).toEqual([])
  await button(player('片段3'), '播放').click()
  await expect.poll(audible).toHaveLength(1)
  expect(await button(page, '暂停').count()).toBe(1)
  await button(page, '返回').click()
  await button(page, '放弃').click()
  await expect.poll(audible).toEqual([])
})
