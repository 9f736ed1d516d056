/*
 * Takes one owned and one ownerless story through several sign-ins over the same storage.
 */
import { expect, test } from 'vitest'
import type { StoryScript } from '@/api/modules/story'
import { claimStories, dropStoriesOf, keepStory, waitingStories } from './unsaved-stories'
import { userStore } from './user'

const keep = (key: string, owner: string) =>
  keepStory({ key, owner, engine: 'otome', script: {} as StoryScript, base: '' })
const shown = () => waitingStories().map(({ key }) => key)

/**
 * Claiming comes last, because it writes the id of the user just set into ownerless stories.
 */
function signIn(id: string) {
  userStore.clearAuth()
  userStore.setUserInfo({ id })
  claimStories()
}

test('a story is shown to its author only, and a visitor’s to the first who signs in', () => {
  keep('snow', '1')
  keep('rain', '')
  expect(shown()).toEqual(['rain'])
  signIn('2')
  expect(shown()).toEqual(['rain'])
  signIn('1')
  expect(shown()).toEqual(['snow'])
  // "rain" goes too: it took owner "2" at that user's first sign-in.
  dropStoriesOf('2')
  signIn('2')
  expect(shown()).toEqual([])
})
