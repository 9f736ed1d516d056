import { api } from '@/api'
import type { StoryDraft } from '@/api/modules/story'
import { languageName } from '@/features/story/languages'
import { buildContent, fingerprintOf } from '@/features/story/script'
import { t } from '@/texts'
import { ask } from '../dialogs'
import type { Story } from '../story'

export type Saves = ReturnType<typeof createSaves>

/** Sends the script, one save at a time: a second one waits, and so uses the id that the first has got. */
export function createSaves(story: Story, onSaved: () => void) {
  let queue: Promise<unknown> = Promise.resolve()
  let confirmedLang: string | undefined

  const draft = (): StoryDraft => ({
    id: story.id === undefined ? undefined : Number(story.id),
    content: buildContent(story.script),
    engine: story.engine,
  })

  async function send() {
    if (!story.isReady) throw new Error('The stored story has not been loaded')
    const sent = fingerprintOf(story.script)
    story.id = (await api.story.save(draft())) ?? story.id
    story.stored = sent
    if (story.status !== 'published') story.status = 'draft'
    onSaved()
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
    save({ ifChanged = false } = {}): Promise<void> {
      const result = queue.then(() => (ifChanged && !story.isChanged() ? undefined : send()))
      queue = result.then(
        () => undefined,
        (error: unknown) => error,
      )
      return result
    },
    /** Waits for all saves, and returns the error of the last one if it failed. */
    settled: () => queue,
  }
}
