import axe from 'axe-core'
import { expect, test } from 'vitest'
import { openApp } from '../support'

test.each([
  ['/', '签到'],
  ['/pages/auth/login/index', '区号'],
  ['/pages/auth/import/index', '点击添加'],
  ['/pages/world/chat/index?agentId=2001', '播放'],
])('axe-core finds no fault on %s', async (route, lastButton) => {
  const { page } = await openApp({ route, signedIn: !route.includes('login') })
  await page.getByRole('button', { name: lastButton }).first().waitFor()
  await page.evaluate(axe.source)
  const { violations } = await page.evaluate(() =>
    (window as unknown as { axe: typeof axe }).axe.run({
      // Contrast cannot be computed over pictures or during a fade.
      rules: { 'label-content-name-mismatch': { enabled: true }, 'color-contrast': { enabled: false } },
    }),
  )
  expect(violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`))).toEqual([])
})
