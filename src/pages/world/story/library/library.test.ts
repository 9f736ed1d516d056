import { expect, test } from 'vitest'
import { playDollNames } from './library'

test.each([
  [{ agentNames: [' 绯 ', { agentName: '松烟' }, { name: '绯' }, null, ''] }, ['绯', '松烟']],
  [{ dollNames: ['绯'], agentName: '松烟' }, ['绯']],
  [{ agentNames: [], dollName: '松烟' }, ['松烟']],
  [{ agentNames: [], agentName: ' ' }, ['月见']],
])('the doll tags of %j', (names, tags) => {
  expect(playDollNames({ playId: 1, ...names }, '月见')).toEqual(tags)
})
