/*
 * Checks which links `openExternal` passes to a stubbed host, and in what form. The URL parser
 * trims and normalizes a link before its scheme is tested, so spaces, capitals or a line break do
 * not hide one.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { openExternal } from './external'

afterEach(() => vi.unstubAllGlobals())

test.each([
  ['https://example.com/a?b=1', 'https://example.com/a?b=1'],
  [' HTTPS://Example.com ', 'https://example.com/'],
  ['market://details?id=1', 'market://details?id=1'],
  ['javascript:alert(1)', undefined],
  [' java\nscript:alert(1)', undefined],
  ['data:text/html,x', undefined],
  ['FILE:///etc/passwd', undefined],
  ['intent://pay#Intent;package=com.bank;end', undefined],
  ['android-app://com.bank/https/pay', undefined],
  ['content://sms/inbox', undefined],
  ['filesystem:https://example.com/temporary/a', undefined],
  ['/pages/help/index', undefined],
  ['', undefined],
])('%j opens as %j', (link, expected) => {
  const openUrl = vi.fn()
  vi.stubGlobal('window', { quenvaleHost: { openUrl } })
  expect(openExternal(link)).toBe(expected !== undefined)
  // The host is called before `openExternal` returns, so nothing has to be awaited here.
  expect(openUrl.mock.calls.flat()).toEqual(expected === undefined ? [] : [expected])
})
