import axe from 'axe-core'
import { expect, test } from 'vitest'
import { openApp } from '../support'
import { allRoutes } from './routes'
import { everyPage, visit } from './visit'

/** Runs in the page. */
async function seriousFaultsOfTopPage() {
  const finite = document
    .getAnimations()
    .filter(({ effect }) => effect?.getComputedTiming().endTime !== Infinity)
  for (const animation of finite) animation.finish() // half-faded text would count as too pale
  const view = [...document.querySelectorAll('.page-view')].at(-1)!
  const { axe: checker } = window as unknown as { axe: typeof axe }
  // A calendar day's name spells out what its cell abbreviates, which this experimental rule takes for a mismatch.
  const rules = { 'label-content-name-mismatch': { enabled: false } }
  const { violations } = await checker.run(view, { rules, resultTypes: ['violations'], iframes: false })
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) =>
      nodes.map(({ html, any }) => `${id}: ${html.slice(0, 160)} ${any[0]?.message ?? ''}`),
    )
}

test.each(['day', 'night'] as const)(
  'axe-core finds nothing serious on any page by %s',
  everyPage,
  async theme => {
    const app = await openApp({ theme, prepare: page => page.addInitScript(axe.source) })
    await visit(app, allRoutes, {
      check: async route => expect.soft(await app.page.evaluate(seriousFaultsOfTopPage), route).toEqual([]),
    })
  },
)
