import { expect, test } from 'vitest'
import { pageUrl } from '@/shell/url'
import { pushTarget } from './routing'

test.each<[unknown, string | undefined]>([
  [{ category: 'murmur', sourceType: 'vault_watch' }, '/pages/world/murmur/index'],
  [{ payload: '{"sourceType":"MURMUR_like"}' }, '/pages/world/murmur/index'],
  [{ category: 'notice', sourceType: 'Member_Expire' }, '/pages/member/index'],
  [{ payload: { sourceType: 'wacal_show', sourceId: 0 } }, '/pages/world/wacal/detail/index?id=0'],
  [{ sourceType: 'story_digest' }, '/pages/world/user/index'],
  ['{"category":"follow","sourceId":"a&b"}', '/pages/world/user/index?userId=a%26b'],
  [{ sourceType: 'user_follow' }, undefined],
  [{ sourceType: 'agent_score', sourceId: 7, agentId: 8 }, '/pages/world/detail/index?id=7'],
  [{ sourceType: 'chat_reply', sourceId: 7, agentId: 8 }, '/pages/world/detail/index?id=8'],
  [{ category: 'comment' }, '/pages/message/index/index'],
  [{ sourceType: 'something_new' }, '/pages/message/index/index'],
  [{ payload: '{}' }, '/pages/message/index/index'],
  [{ category: 'follow', sourceId: { toString: 1 } }, undefined],
  [{ payload: '{broken' }, undefined],
])('a tap on %j opens %s', (data, url) => {
  const target = pushTarget(data)
  expect(target && pageUrl(...target)).toBe(url)
})
