/*
 * Takes the dialog for a new doll through Bluetooth pairing, from the scan over the choice of a
 * network to the binding, with a simulated phone plugin. `startPairing` leads to the list of found
 * devices, and the helpers it returns connect, pick options and read what was asked of the plugin.
 * Tests queue the plugin's answers ahead of the step that uses them, and move the page's clock
 * forward where a timeout is due. The last two open the dialog themselves, without the `android`
 * phone.
 */
import { expect, test } from 'vitest'
import { devicesOf } from '../../service/routes/device'
import { expectToast, openApp } from '../support'

async function startPairing() {
  const logged: string[] = []
  const { page, service } = await openApp({
    phone: 'android',
    // The listener and the clock are set up before the page starts, so that early messages are
    // collected and the page's timers run on the installed clock.
    async prepare(page) {
      page.on('console', message => logged.push(message.text()))
      await page.clock.install()
    },
  })
  const dialog = page.getByRole('dialog')
  // A string name also matches longer names that contain it, so several buttons can fit; `last()`
  // settles on one.
  const button = (name: string) => dialog.getByRole('button', { name }).last()
  const radio = (name: string) => dialog.getByRole('radio', { name })
  await page.getByRole('button', { name: '新娃到家' }).click()
  await dialog.getByRole('textbox').fill('小满')
  await button('暂不绑定设备').click()
  await radio('蓝牙配网').click()
  await button('下一步').click()
  await dialog.getByText('发现 2 个设备').waitFor()

  /** The devices for which the plugin's operation was called. */
  const asked = (operation: string) =>
    service.phone.prompts
      .filter(({ name }) => name === `bluetooth.${operation}`)
      .map(({ details }) => details)
  async function connect(name = 'Vesmoro_7C21') {
    await radio(name).click()
    await button('下一步：选 WiFi').click()
  }
  const markedReason = () => dialog.locator('[role=listitem][aria-current=true]').innerText()
  return { page, service, dialog, button, radio, asked, connect, markedReason, logged }
}

test('a doll gets its Wi-Fi at the second try and is bound, and no secret is logged or stored', async () => {
  const { page, service, dialog, button, radio, asked, connect, markedReason, logged } = await startPairing()
  await connect()
  await radio('Corner Cafe').click()
  // Comparing whole arrays fixes the order and the number of the networks as well as their names.
  expect(await dialog.getByRole('radio').allInnerTexts()).toEqual(
    ['栗子的小屋', 'Atelier-2.4G', 'Corner Cafe', '三楼图书馆'].map(name => expect.stringContaining(name)),
  )
  const password = dialog.getByLabel('WiFi 密码')
  // The network chosen here, Corner Cafe, needs no password, so no field for one may show.
  expect(await password.count()).toBe(0)
  await radio('栗子的小屋').click()
  await password.fill('wrong-secret')
  await button('发送到设备').click()
  expect(await markedReason()).toContain('WiFi 密码错误')

  await button('重新配置 WiFi').click()
  await radio('栗子的小屋').click()
  await password.fill('quenvale')
  await password.press('Enter')
  await dialog.getByText('24:6F:28:B4:7C:21 · 已联网').waitFor()
  // The connection outlives the wrong password and serves the second try. It is closed only after
  // the binding, which the later poll for `ble-1` checks.
  expect(asked('disconnect')).toEqual([])
  await dialog.getByRole('textbox').fill('123456')
  await button('立即绑定').click()
  await page.locator('h1', { hasText: '小满' }).waitFor()
  expect(devicesOf(service).at(-1)!.macAddress).toBe('24:6F:28:B4:7C:21')
  await expect.poll(() => asked('disconnect')).toEqual(['ble-1'])

  // Collects the places in the browser where a secret could be left behind: both storages and the
  // state of the history entry.
  const stored = await page.evaluate(() => JSON.stringify([localStorage, sessionStorage, history.state]))
  // Searches the console output, the browser's data and the service's log for the rejected
  // password and for anything containing `proof-of`, as the `pop` value in the next test does.
  expect(JSON.stringify([logged, stored, service.log])).not.toMatch(/wrong-secret|proof-of/)
})

test('a refused device and one that connects too late are both disconnected', async () => {
  const { page, service, dialog, asked, connect, logged } = await startPairing()
  // Even this refusal carries a `pop`. The page must neither open a secure session after it nor
  // log the value.
  const json = { code: 403, error: '这台设备属于别人', pop: 'proof-of-another' }
  await page.route('**/authorize', route => route.fulfill({ status: 403, json }))
  await expectToast(page, '这台设备属于别人', connect)
  expect(asked('establishSecureSession')).toEqual([])
  expect(logged.join()).not.toContain('proof-of')

  service.phone.next('bluetooth.connect', 'late')
  await connect('Vesmoro_09E5')
  await expect.poll(() => asked('disconnect')).toEqual(['ble-1'])
  // The jump of nine seconds lets the page give up on the connection before the device answers.
  await expectToast(page, '确认设备处于配网模式', () => page.clock.fastForward(9000))
  await expect
    .poll(() => page.clock.fastForward(70_000).then(() => asked('disconnect')))
    .toEqual(['ble-1', 'ble-2'])

  await page.goBack()
  // Going back must not lose the name entered at the start.
  expect(await dialog.getByRole('textbox').inputValue()).toBe('小满')
})

test('without a network list the name is typed; a silent device cannot be left until it times out', async () => {
  const { page, service, dialog, button, connect, markedReason } = await startPairing()
  // Applies to one scan only. After the step back below, the networks are listed as usual and can
  // be picked.
  service.phone.next('bluetooth.scanWifiList', 'DEVICE_NO_RESPONSE')
  await connect()
  await dialog.getByLabel('WiFi 名称').fill('  ')
  // Spaces alone do not count as a name.
  expect(await button('发送到设备').isDisabled()).toBe(true)
  await dialog.getByLabel('WiFi 名称').fill('Attic-5G')
  await button('发送到设备').click()
  expect(await markedReason()).toContain('非 2.4G 频段')

  await page.goBack()
  await dialog.getByRole('radio', { name: 'Corner Cafe' }).click()
  service.phone.next('bluetooth.sendWifiConfig', 'silent')
  await button('发送到设备').click()
  // Waits until the transfer is under way, as the attempts to leave must fall into that time.
  await dialog.locator('[aria-busy=true]', { hasText: '传输配网信息' }).waitFor()
  await page.goBack()
  await page.mouse.click(5, 400) // beside the card
  await page.clock.fastForward(60_000)
  // Neither going back nor the click beside the card may close the dialog during the transfer;
  // otherwise there would be no reason left to read. The jump of 60 seconds brings on the timeout.
  expect(await markedReason()).toContain('设备无响应')
  await button('改用验证码绑定').click()
  await dialog.getByText('Vesmoro_7C21').waitFor()
})

test('a scan with Bluetooth switched off says so', async () => {
  const { page, service, dialog, button } = await startPairing()
  service.phone.next('bluetooth.startScan', 'BLUETOOTH_OFF')
  await button('重新搜索').click()
  await expect
    .poll(() => page.clock.fastForward(1000).then(() => dialog.innerText()))
    .toContain('蓝牙尚未开启')
  await button('重新搜索').click()
  await dialog.getByText('发现 2 个设备').waitFor()
})

test('a double tap on "back" does not go on to cancel the dialog', async () => {
  const { page } = await openApp({ context: { viewport: { width: 320, height: 568 } } })
  const dialog = page.getByRole('dialog')
  await page.getByRole('button', { name: '新娃到家' }).click()
  await dialog.getByRole('textbox').fill('小满')
  await dialog.getByRole('button', { name: '暂不绑定设备' }).click()
  await dialog.getByRole('radio', { name: '验证码绑定' }).click()
  await dialog.getByRole('button', { name: '下一步' }).click()
  // The first click changes the step, so the second lands on whatever is now in that spot. The
  // steps below work only if the dialog is still open and has kept the name.
  await dialog.getByRole('button', { name: '返回' }).last().dblclick()
  await dialog.getByRole('button', { name: '下一步' }).click()
  await dialog.getByText('「小满」').waitFor()
})

test('a browser without the plugin is not offered Bluetooth', async () => {
  const { page } = await openApp()
  await page.getByRole('button', { name: '新娃到家' }).click()
  await page.getByRole('button', { name: '暂不绑定设备' }).click()
  await page.getByRole('radio', { name: '验证码绑定' }).waitFor()
  // `count()` does not wait, so the absence means something only once the other option has
  // appeared.
  expect(await page.getByRole('radio', { name: '蓝牙配网' }).count()).toBe(0)
})
