import { fingerprintOf, normalize } from '@/features/story/script'
import { randomId } from '@/platform/random'
import { readStorage, writeStorage } from '@/platform/storage'
import { askQuestion } from '@/shell/dialogs'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { readList } from '@/utils/format/values'
import type { Story } from '../story'

export type Backup = ReturnType<typeof createBackup>

interface StoredBackup {
  key: string
  owner?: string
  id?: string
  engine: string
  script: unknown
}

const storageKey = 'story:unsaved'
/** The backups whose script is still in memory: in another editor, or behind the dialog of a failed save. */
const keysInUse = new Set<string>()

const readBackups = () => readList(readStorage<StoredBackup[]>(storageKey))

function replaceBackup(key: string, ...replacement: StoredBackup[]) {
  const backups = readBackups()
  if (replacement.length || backups.some(backup => backup.key === key))
    writeStorage(storageKey, [...replacement, ...backups.filter(backup => backup.key !== key)])
}

/** What a visitor wrote goes to whoever signs in next. */
export const belongsToUser = (owner?: string) => !owner || owner === userStore.storageId()

/** A copy of unsaved work on the device, for when the app reloads or the phone ends it in the background. */
export function createBackup(story: Story) {
  const key = randomId()
  keysInUse.add(key)
  const storyId = () => story.id?.toString()

  function write() {
    const { owner, engine, script } = story
    replaceBackup(key, { key, owner, id: storyId(), engine, script })
  }

  return {
    write,
    remove: () => replaceBackup(key),
    /** From now on, what is still stored is offered by the next editor of this story. */
    release: () => keysInUse.delete(key),
    /** Offers what an earlier editor left of this story. Only the button discards it. */
    async offerEarlier() {
      const earlier = readBackups().find(
        ({ key, owner, id, engine }) =>
          !keysInUse.has(key) && belongsToUser(owner) && id === storyId() && engine === story.engine,
      )
      if (!earlier) return
      const script = normalize(earlier.script)
      const isWanted =
        fingerprintOf(script) !== story.stored &&
        (await askQuestion({
          title: t('story.saveBlockedTitle'),
          content: t('story.unsavedTip', [script.title || t('story.untitled')]),
          cancelText: t('story.unsavedDiscard'),
          confirmText: t('story.unsavedResume'),
        })) !== 'cancel'
      replaceBackup(earlier.key)
      if (!isWanted) return
      story.script = script
      write()
    },
  }
}
