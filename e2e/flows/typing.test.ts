import { expect, test } from 'vitest'
import { openChat } from '../chat/support'
import { button, openApp, typeComposing, waitForTransient } from '../support'

test('a message includes the word that the keyboard still composes; a text that is too long is reported', async () => {
  const { page } = await openChat()
  const field = page.getByPlaceholder('说点什么')
  const own = () => page.locator('.me .bubble .text').allTextContents()
  await field.tap()
  await typeComposing(page, 'I want to die')
  await button(page, '发送').tap()
  await button(page.getByRole('dialog'), '我知道了').tap()
  await expect.poll(own).toEqual(['I want to die'])

  await field.tap()
  await typeComposing(page, '안녕')
  await page.keyboard.press('Enter') // confirms the word
  expect(await own()).toHaveLength(1)
  await button(page, '发送').tap()
  await expect.poll(own).toEqual(['I want to die', '안녕'])
  expect(await field.inputValue()).toBe('')

  const toast = waitForTransient(page, '.app-toast', '最多 280 字')
  await page.keyboard.insertText('长'.repeat(281))
  await toast
  expect(await field.inputValue()).toHaveLength(280)
})

test('the send key of an Android keyboard sends the word that is still composed', async () => {
  const { page, service } = await openChat([], { phone: 'android' })
  const field = page.getByPlaceholder('说点什么')
  await field.tap()
  await typeComposing(page, 'leave me')
  await page.keyboard.press('Enter')
  await expect.poll(() => service.chat.received.at(-1)?.text).toBe('leave me')
  expect(await field.inputValue()).toBe('')
})

// On iOS, only Chinese and Japanese are composed, and a list does not know the pinyin.
test.each([
  ['android', 0],
  ['iphone', 5],
] as const)('while a word is composed on %s, a filtered list has %i rows', async (phone, count) => {
  const { page } = await openApp({ phone })
  await button(page, /^选娃/).tap()
  await page.getByRole('textbox').tap()
  await typeComposing(page, 'yue')
  await expect.poll(() => page.getByRole('dialog').getByRole('listitem').count()).toBe(count)
})
