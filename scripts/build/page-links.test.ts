import { expect, test } from 'vitest'
import { routesNamedIn } from './page-links'

test.each([
  ["openPage('pages/help/index')", ['pages/help/index']],
  ['url = `/pages/world/detail/index?id=${id}`', ['pages/world/detail/index']],
  [
    'open(`diyVudPage/avatar/${kind}-submit`)',
    ['diyVudPage/avatar/plan-submit', 'diyVudPage/avatar/item-submit'],
  ],
  ['openPage(callRoute, { agentId })', ['pages/world/call/index']],
  ["import Help from '@/pages/help/index.vue'; type = 'image/png'; `${a}/${b}/index`", []],
])('%s', (code, routes) => expect(routesNamedIn(code)).toEqual(routes))
