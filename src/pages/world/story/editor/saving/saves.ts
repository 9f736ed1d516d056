import { api } from '@/api'
import type { Id } from '@/api/call'
import type { StoryDraft } from '@/api/modules/story'
import { languageName } from '@/features/story/languages'
import { fetchOwnStories, fetchOwnStory } from '@/features/story/own-stories'
import { buildContent, fingerprintOf, normalize } from '@/features/story/script'
import { t } from '@/texts'
import { replaceQuestion } from '@/utils/app/edits'
import { createWriteQueue, sendOnce } from '@/utils/async/write'
import { ask } from '../dialogs'
import type { Story } from '../story'
import type { Copy } from './copy'
import type { Refusals } from './refusals'

export type Saves = ReturnType<typeof createSaves>

/** The running saves, which may outlast their editors, by the story's key. */
const queues = new Map<string, ReturnType<typeof createWriteQueue>>()
/** Undefined if there is none. */
export const runningSave = (key: string) => queues.get(key)?.earlier()

const fetchText = async (id: Id) => fingerprintOf(normalize((await fetchOwnStory(id)).content))

/** The stored story that has this very text. */
async function findStory(fingerprint: string): Promise<Id | undefined> {
  const script = normalize(JSON.parse(fingerprint))
  const text = fingerprintOf(script)
  for (const { id, title } of await fetchOwnStories())
    if ((title ?? '').trim() === script.title && (await fetchText(id)) === text) return id
}

export function createSaves(story: Story, copy: Copy, refusals: Refusals) {
  let confirmedLang: string | undefined

  const draft = (): StoryDraft => ({
    id: story.id === undefined ? undefined : Number(story.id),
    content: buildContent(story.script),
    engine: story.engine,
  })

  function setSent(text: string) {
    story.sent = text
    copy.update()
  }

  /** Also returns the text that the new story has, which is an earlier one if only its reply was lost. */
  const create = sendOnce({
    send: async () => ({ id: await api.story.save(draft()), text: story.sent }),
    async find() {
      const id = await findStory(story.sent)
      return id === undefined ? undefined : { id, text: story.sent }
    },
    // Kept on the device with the story.
    memory: {
      read: () => (story.sent ? [] : undefined),
      keep: () => setSent(fingerprintOf(story.script)),
      forget: () => setSent(''),
    },
  })

  /** If the stored text has been changed elsewhere since, nothing is sent and that text returned. */
  async function send(): Promise<string | undefined> {
    const { id } = story
    const isNew = id === undefined
    if (isNew) {
      const created = await create()
      story.id = created.id ?? undefined
      story.stored = created.text
      copy.update()
    } else {
      const latest = await fetchText(id)
      if (![story.stored, story.sent, fingerprintOf(story.script)].includes(latest)) return latest
    }
    if (!isNew || story.isChanged()) {
      setSent(fingerprintOf(story.script))
      await api.story.save(draft())
      story.stored = story.sent
    }
    if (story.status !== 'published') story.status = 'draft'
    copy.update()
    refusals.clear()
  }

  /**
   * Resolves to false when the user leaves the stored text as it was changed elsewhere; this one then stays unsaved.
   * Saving takes a story out of its review; `ifChanged` avoids that when there is nothing new.
   */
  async function save({ ifChanged = false } = {}): Promise<boolean> {
    story.loader.cancel() // its response may be older than this save
    const key = story.key()
    const queue = queues.get(key) ?? createWriteQueue()
    queues.set(key, queue)
    const run = queue.run(async () => (ifChanged && !story.isChanged() ? undefined : send()))
    const latest = queue.latest()
    const newer = await run.finally(() => latest === queue.latest() && queues.delete(key))
    if (!newer) return true
    const isConfirmed = await ask({ ...replaceQuestion(), cancelText: t('story.tileSheetLater') })
    if (isConfirmed) story.stored = newer
    return isConfirmed && save()
  }

  return {
    draft,
    /** The first save fixes the language, so the user confirms it beforehand. */
    async confirmLanguage(): Promise<boolean> {
      const { lang } = story.script
      if (story.id !== undefined || lang === confirmedLang) return true
      const content = t('story.langConfirmTip', [languageName(lang)])
      if (await ask({ title: t('story.langConfirmTitle'), content })) confirmedLang = lang
      return lang === confirmedLang
    },
    save,
  }
}
