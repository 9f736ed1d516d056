import { api } from '@/api'
import type { Id } from '@/api/call'
import { isOutcomeUnknown } from '@/api/errors'
import type { StoryDraft } from '@/api/modules/story'
import { languageName } from '@/features/story/languages'
import { fetchOwnStories, fetchOwnStory } from '@/features/story/own-stories'
import { buildContent, fingerprintOf, normalize, type Script } from '@/features/story/script'
import { t } from '@/texts'
import { createWriteQueue, sendOnce } from '@/utils/async/write'
import { ask } from '../dialogs'
import type { Story } from '../story'
import type { Copy } from './copy'
import type { Refusals } from './refusals'

export type Saves = ReturnType<typeof createSaves>

/** The saves of all editors, one after the other: one may outlast its editor. */
const queue = createWriteQueue()
export const runningSave = queue.earlier

/** The stored story that has this very text. */
async function findStory(fingerprint: string): Promise<Id | undefined> {
  const textOf = (content: unknown) => fingerprintOf(normalize(content))
  const script = JSON.parse(fingerprint) as Script
  for (const { id, title } of await fetchOwnStories()) {
    const isLike = (title ?? '') === script.title
    if (isLike && textOf((await fetchOwnStory(id)).content) === textOf(script)) return id
  }
}

export function createSaves(story: Story, copy: Copy, refusals: Refusals) {
  let confirmedLang: string | undefined

  const draft = (): StoryDraft => ({
    id: story.id === undefined ? undefined : Number(story.id),
    content: buildContent(story.script),
    engine: story.engine,
  })

  const create = sendOnce({
    async send() {
      story.sent = fingerprintOf(story.script)
      copy.update() // the app may end before the reply
      try {
        return await api.story.save(draft())
      } catch (error) {
        if (!isOutcomeUnknown(error)) story.sent = ''
        throw error
      }
    },
    find: () => findStory(story.sent),
  })

  async function send() {
    const isNew = story.id === undefined
    if (isNew) {
      const found = story.sent && (await findStory(story.sent).catch(() => undefined))
      story.id = found || ((await create()) ?? undefined)
      story.stored = story.sent
      copy.update()
    }
    if (!isNew || story.isChanged()) {
      const text = fingerprintOf(story.script)
      await api.story.save(draft())
      story.stored = text
    }
    if (story.status !== 'published') story.status = 'draft'
    copy.update()
    refusals.clear()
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
    /** Saving takes a story out of its review; `ifChanged` avoids that when there is nothing new. */
    save: ({ ifChanged = false } = {}) =>
      queue.run(async () => {
        if (!ifChanged || story.isChanged()) await send()
      }),
  }
}
