import { afterEach, expect, test, vi } from 'vitest'
import { State } from '../state'
import { requestReview, setStatus } from './review'
import { allStories, type Story } from './stories'

afterEach(() => vi.useRealTimers())

test.each<[string, (story: Story) => unknown, Partial<Story>]>([
  ['approves a story', () => {}, { status: 'published', version: 1 }],
  ['rejects a named word', story => story.content.bans.push('抄袭'), { status: 'rejected' }],
  ['ends when the story is saved again', story => setStatus(story, 'draft'), { status: 'draft' }],
])('the review %s', (_, meanwhile, expected) => {
  vi.useFakeTimers()
  const [story] = allStories({ state: new State() })
  requestReview(story)
  meanwhile(story)
  vi.runAllTimers()
  expect(story).toMatchObject(expected)
})
