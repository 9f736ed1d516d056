import { expect, test } from 'vitest'
import { say, start, stop } from '../../service/chat/chat'
import { speak, toMp3 } from '../../service/chat/voice'
import { slotsOf } from '../../service/voices/slots'
import { isOnline, write } from '../chat/support'
import { openShop, pollUntil } from '../payment/support'
import { openTab } from '../role/support'
import { button, dialog, tapFor, topPage, waitForPage } from '../support'
import { card, chooseCloneFile, cloneUntilReady } from '../voice-studio/support'

test('a slot is bought, a voice is cloned into it and given to a doll, and the doll speaks with it', async () => {
  const { page, service, go } = await openShop('/homeCom/role-config/index?agentId=2001')
  const received: Buffer[] = []
  page.on('websocket', socket =>
    socket.on('framereceived', ({ payload }) => typeof payload !== 'string' && received.push(payload)),
  )
  await openTab(page, '模型')
  await button(page, /娃音/).click()
  await button(page, '我知道了').click()

  await button(page, '新增娃音').click()
  await button(page, /^确认支付 ¥88/).click()
  await button(dialog(page, '确认购买'), '确认支付 ¥88').click()
  await button(page, /¥88\.00/).click()
  await button(page, '支付').click() // in the local phone's wallet
  await pollUntil(page, () => slotsOf(service).length === 4)

  const slot = card(page, '我的娃音 3')
  await button(slot, '克隆娃音').click()
  await button(page, '确认').click()
  await chooseCloneFile(page)
  await cloneUntilReady(page)
  await button(page, '保存音色').click()
  await waitForPage(page, 'pages/sound/vud/index')
  await slot.getByText('5 次').waitFor()

  await button(topPage(page), '返回').click()
  await button(page, /月下/).first().click()
  await page.getByRole('radio', { name: '我的娃音 3' }).click()
  await tapFor(button(page, '保存配置'), '性格雕刻已生效')

  await go('/pages/world/chat/index?agentId=2001')
  await isOnline(page)
  service.chat.next('text', start, ...say('是我呀'), stop)
  await write(page, '听得见吗')
  const spoken = Buffer.from(await toMp3(speak('是我呀', slotsOf(service)[0].timbre!)))
  await expect.poll(() => Buffer.concat(received).includes(spoken)).toBe(true)
})
