/*
 * Drives the app through its two outside entrances, links and tapped notifications, and checks
 * which page each one opens. A link is handed over as the host's launch argument followed by a
 * `newintent` event, while a notification goes through the service's push helper. All cases of a
 * test share one running app, so each case starts on top of the page that the previous one opened.
 * The last test starts the app from a link and then reloads it.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { tapNotification } from '../../service/messages/push'
import { openApp, topPage, waitForPage } from '../support'

/**
 * Returns a function because `expect.poll` calls it again for each try. `String` joins the texts
 * with commas, so `toContain` looks for a substring; on the array it would need an element that
 * equals the whole text.
 */
const topText = (page: Page) => () => topPage(page).or(page.getByRole('dialog')).allInnerTexts().then(String)

test('every link of the app opens its page on the right record, and reaches the advertising SDK', async () => {
  const { page, service } = await openApp({ phone: 'iphone' })
  const help = `http://localhost:${service.port}/docs/`
  const links = {
    'vesmoro://world/detail?id=3101': '樱时',
    'vesmoro://foster/bind?code=moon': '松烟',
    'vesmoro://story/detail?id=5005': '寄存一杯咖啡',
    'vesmoro://plan/detail?id=5001': '月下书房',
    'vesmoro://item/detail?id=6001': '长卷发',
    'vesmoro://msg': '最近消息',
    'vesmoro://msg/notice?id=801': '等你入座',
    'vesmoro://world/adopt?id=3101': '确认领养',
    'vesmoro://user/invite': '我的邀请码',
    'vesmoro:///pages/voiceprint/index?agentId=2001': '栗子',
    'vesmoro:///pages/device/management/index?agentId=2001': '书桌上的那只',
    'vesmoro:///pages/auth/import/index?agentId=2001': '导入聊天记录',
    'vesmoro:///pages/world/story/play/index?playId=6001': '两种笔迹',
    'vesmoro:///pages/world/group-chat/index?roomId=4001&sessionId=4001': '草莓蛋糕',
    [`vesmoro:///pages/webview/index?url=${encodeURIComponent(help)}`]: new URL(help).host,
  }
  await expect
    .poll(() => service.phone.events)
    .toContainEqual(expect.objectContaining({ name: 'tencent.logAction' }))
  for (const [link, text] of Object.entries(links)) {
    // The argument has to be in place before the event, since `newintent` carries no link itself.
    await page.evaluate(link => {
      window.quenvaleHost!.launchArgument = link
      dispatchEvent(new Event('newintent'))
    }, link)
    await expect.poll(topText(page), { message: link }).toContain(text)
    await expect
      .poll(() => service.phone.events)
      .toContainEqual(expect.objectContaining({ name: 'juliang.analyseDeeplink', details: [link] }))
  }
})

test('a notification opens the record that it names', async () => {
  const { page, service } = await openApp({ phone: 'iphone' })
  const notifications = [
    ['wacal_show', 9001, '冬日娃展'],
    ['foster_accepted', 2001, '月见'],
    ['story_digest', 5005, '寄存一杯咖啡'],
    ['user_follow', 1004, 'Mori'],
    ['foster_cancelled', 2001, '我给你捂一捂'],
  ] as const
  for (const [sourceType, sourceId, text] of notifications) {
    tapNotification(service, { payload: { sourceType, sourceId } })
    await expect.poll(topText(page), { message: sourceType }).toContain(text)
  }
})

test('the link that started the app does not open again after a reload', async () => {
  const { page } = await openApp({
    prepare: page => page.addInitScript(`quenvaleHost = { launchArgument: 'vesmoro://msg/notice?id=801' }`),
  })
  await waitForPage(page, 'pages/message/notice/index')
  await page.goBack()
  await waitForPage(page, 'pages/home/index/index')
  await page.reload()
  // The init script runs again on the reload and puts the link back. Waiting for the empty
  // argument shows that the reloaded app has dealt with it; without this wait, the check for the
  // home page could pass too early.
  await page.waitForFunction(() => window.quenvaleHost!.launchArgument === '')
  await waitForPage(page, 'pages/home/index/index')
})
