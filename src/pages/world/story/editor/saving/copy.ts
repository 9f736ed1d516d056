/*
 * Mirrors unsaved work to the device on a timer, after a login and when the app or page goes away.
 * Each update keeps or drops the story's entry by comparing its text with the stored one, so it
 * must also run after `stored`, `sent` or the id changes.
 */
import { useEventListener, useIntervalFn } from '@vueuse/core'
import { hasText } from '@/features/story/script'
import { useAppEvent } from '@/shell/events'
import { dropStory, keepStory } from '@/store/unsaved-stories'
import { userStore } from '@/store/user'
import type { Story } from '../story'

export type Copy = ReturnType<typeof createCopy>

const intervalMs = 15_000

/** Keeps on the device what the service does not have, also when the app or the user's login ends. */
export function createCopy(story: Story) {
  let owner = userStore.storageId('')
  let key = story.key()

  function hasContent() {
    const { script } = story
    const isDressed = script.cover || script.openingMarkup || Object.keys(script.panelTheme).length
    // A saved story that was emptied still counts, since the emptying is itself unsaved.
    return hasText(script) || !!isDressed || (story.id !== undefined && story.isChanged())
  }
  const isUnsaved = () => hasContent() && story.isChanged()

  function update() {
    if (!story.isReady) return
    owner ||= userStore.storageId('')
    const formerKey = key
    key = story.key() // changed by the first save
    const { engine, script, stored, sent } = story
    const isKept = isUnsaved()
    if (isKept) keepStory({ key, owner, engine, script, base: stored, sent })
    // The new entry is written before the old key is dropped, so a copy exists throughout.
    if (!isKept || key !== formerKey) dropStory(formerKey)
  }

  useIntervalFn(update, intervalMs)
  useAppEvent('user-login', update)
  useAppEvent('app:hide', update)
  useEventListener('pagehide', update)

  return { hasContent, isUnsaved, update }
}
