import { shallowRef } from 'vue'
import type { StoryScript } from '@/api/modules/story'
import { readStorage, removeStorage, writeStorage } from '@/platform/storage'
import { userStore } from '@/store/user'

/** An imported or composed story on its way to the editor. */
export interface StoryImportedRecord {
  engine: string
  content: StoryScript
  truncated: boolean
}

/** `owner` is the storage id of the user who asked for it. */
type OwnedRecord = StoryImportedRecord & { owner: string }

const storageKey = 'story:imported'
/** A composition has been paid for, so it must not depend on a storage that may be full. */
const inMemory = shallowRef<OwnedRecord>()

export function keepImportedStory(record: OwnedRecord) {
  inMemory.value = record
  // If the write fails, a reload must not bring back an older story.
  removeStorage(storageKey)
  writeStorage(storageKey, inMemory.value)
}

/** The story that the editor has not taken yet. */
export function waitingImportedStory(): StoryImportedRecord | null {
  const record = inMemory.value ?? readStorage<OwnedRecord | null>(storageKey)
  return record?.content && record.owner === userStore.storageId() ? record : null
}

/** Returns the waiting story once. */
export function takeImportedStory(): StoryImportedRecord | null {
  const record = waitingImportedStory()
  removeStorage(storageKey)
  inMemory.value = undefined
  return record
}
