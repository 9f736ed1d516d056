/*
 * Checks how `share` turns each way a share can end into an outcome, first through a stubbed host
 * app, then through a stubbed browser sheet.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { share } from './share'

const page = { href: 'https://quenvale.test/s/1', title: '月见', summary: '来领养' }
const moments = { provider: 'weixin', scene: 'WXSceneTimeline' } as const

afterEach(() => vi.unstubAllGlobals())

// The third row has a code and a message that disagree: the code wins. `undefined` must not throw
// while its fields are read.
test.each([
  [{ code: 'cancelled' }, 'cancelled'],
  [{ code: 'notInstalled' }, 'noApp'],
  [{ code: 'notInstalled', message: 'cancelled' }, 'noApp'],
  [{ code: -2, errMsg: 'share:fail User CANCEL' }, 'cancelled'],
  [{ errMsg: 'share:fail client NotInstalled' }, 'noApp'],
  [new Error('客户端未安装'), 'noApp'],
  ['no app', 'noApp'],
  [{ code: -6, errMsg: 'share:fail' }, 'failed'],
  [undefined, 'failed'],
])('the host’s failure %j counts as %s', async (error, outcome) => {
  vi.stubGlobal('window', {
    quenvaleHost: { plugins: { share: { weixin: vi.fn().mockRejectedValue(error) } } },
  })
  expect(await share(moments, page)).toBe(outcome)
})

test('an app that the host lacks falls back to the browser’s sheet, then to "not installed"', async () => {
  vi.stubGlobal('window', { quenvaleHost: { plugins: { share: { qq: vi.fn() } } } })
  // The first share succeeds, later ones abort. The message is empty, so `refusalOf` has to
  // recognise the error itself.
  const sheet = vi.fn().mockResolvedValueOnce(undefined).mockRejectedValue(new DOMException('', 'AbortError'))
  // Refusing files makes the poster end as "noApp" before the sheet opens.
  vi.stubGlobal('navigator', { share: sheet, canShare: (data: ShareData) => !data.files })
  const thumbnail = vi.fn()

  expect(await share(moments, { ...page, thumbnail })).toBe('shared')
  expect(sheet).toHaveBeenCalledWith({ url: page.href, title: '月见', text: '来领养' })
  expect(thumbnail).not.toHaveBeenCalled()
  expect(await share(moments, page)).toBe('cancelled')
  expect(await share(moments, { image: new File(['x'], 'poster.png') })).toBe('noApp')

  // Without `canShare` the optional call yields undefined, which counts as unable to share.
  vi.stubGlobal('navigator', {})
  expect(await share(moments, page)).toBe('noApp')
})
