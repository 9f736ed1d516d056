import type { StoryScript } from '@/api/modules/story'
import { readStorage, writeStorage } from '@/platform/storage'
import { pageStack } from '@/shell/pages'
import { userStore } from './user'

/** A story whose text the service does not have: being written, imported, composed, or left when its save failed. */
export interface UnsavedStory {
  /** The stored story's id. A new story has a random key, which its editor has as the query parameter `draft`. */
  key: string
  /** The author's storage id; '' for a visitor, whose stories go to whoever signs in next. */
  owner: string
  engine: string
  script: StoryScript
  /** The fingerprint of the stored text that this one is based on; '' for a new story. */
  base: string
  /** The fingerprint of the last text that may have been saved although no reply said so. */
  sent?: string
  /** Composed by the service and not opened yet: the compose page lists it, and a new editor does not ask about it. */
  isComposed?: boolean
}

const storageKey = 'story:unsaved'
function readAll(): UnsavedStory[] {
  const stories = readStorage(storageKey)
  return Array.isArray(stories) ? stories : []
}
const isOwn = ({ owner }: UnsavedStory) => !owner || owner === userStore.storageId()

/** The current user's text of a story that the service does not have. */
export const findUnsavedStory = (key: string): UnsavedStory | undefined =>
  readAll().find(story => story.key === key && isOwn(story))

/** The current user's new stories that no open editor has, the latest first. */
export const waitingStories = (): UnsavedStory[] =>
  readAll().filter(
    story => !story.base && isOwn(story) && !pageStack.some(({ options }) => options.draft === story.key),
  )

/** Replaces an earlier text of the same story. */
export const keepStory = (story: UnsavedStory) =>
  writeStorage(storageKey, [story, ...readAll().filter(({ key }) => key !== story.key)])

function changeAll(change: (stories: UnsavedStory[]) => UnsavedStory[]) {
  const stories = readAll()
  if (stories.length) writeStorage(storageKey, change(stories))
}

export const dropStory = (dropped: string) =>
  changeAll(stories => stories.filter(({ key }) => key !== dropped))

/** For a deleted account. */
export const dropStoriesOf = (userId: string) =>
  changeAll(stories => stories.filter(({ owner }) => owner !== userId))

/** After a sign-in: what a visitor has written belongs to the user. */
export const claimStories = () =>
  changeAll(stories => stories.map(story => ({ ...story, owner: story.owner || userStore.storageId('') })))
