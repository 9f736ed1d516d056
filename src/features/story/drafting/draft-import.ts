import { getCurrentScope, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { StoryImportResult } from '@/api/modules/story-drafting'
import { randomId } from '@/platform/random'
import { askConfirm } from '@/shell/dialogs'
import { replacePage, useClosePage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { keepStory } from '@/store/unsaved-stories'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { useUnsavedWork } from '@/utils/app/unsaved-work'
import { exclusive } from '@/utils/async/exclusive'
import { readList } from '@/utils/format/values'
import { showDraftingFailure } from './failure'
import { askAboutOverflow } from './overflow'

/** Takes a story made from the page's `form` to the editor. After the page has closed it neither asks nor navigates. */
export function useDraftImport(engine: string, form: object) {
  const scope = getCurrentScope()!
  const closePage = useClosePage()
  const busy = ref(false)
  /** What the author still has to mend in the latest story. */
  const issues = ref<string[]>([])
  const { markSaved } = useUnsavedWork({
    read: () => ({ ...form }),
    restore: data => void Object.assign(form, data),
  })
  markSaved()

  /** The page's latest story. One with the same title is its corrected or shortened version, and replaces it. */
  let latest = { key: randomId(), title: '', isComposed: false }

  function keep({ content, ...result }: StoryImportResult, owner = userStore.storageId('')) {
    if (!content) return
    if (content.title !== latest.title) latest = { ...latest, key: randomId(), title: content.title }
    const { key, isComposed } = latest
    keepStory({ key, owner, engine: result.engine || engine, script: content, base: '', isComposed })
  }

  /** Keeps a composed story beside the earlier ones. `owner` has asked for it, and may have signed out since. */
  function keepComposed(result: StoryImportResult, owner: string) {
    latest = { key: randomId(), title: result.content?.title ?? '', isComposed: true }
    keep(result, owner)
  }

  async function openEditor({ truncated }: StoryImportResult) {
    markSaved()
    if (await replacePage('pages/world/story/editor/index', { draft: latest.key }))
      showToast(t(truncated ? 'story.import.appliedTruncated' : 'story.import.applied'), { duration: 2600 })
  }

  async function handOff(result: StoryImportResult) {
    keep(result)
    issues.value = readList(result.issues)
      .filter(({ level }) => level === 'error' || level === 'warn')
      .map(({ message }) => message)
    const proceeds =
      !issues.value.length ||
      (await askConfirm({
        title: t('story.import.issuesModalTitle'),
        content: issues.value.join('\n\n'),
        cancelText: t('story.import.issuesStay'),
        confirmText: t('story.import.issuesGo'),
        maskClosable: true,
      }))
    if (proceeds) closePage({ by: () => openEditor(result) })
  }

  /** With the story's `markdown`, a member is offered a second import that cuts what is too long. */
  async function receive(result: StoryImportResult, markdown?: string): Promise<void> {
    if (!scope.active) return
    const answer = await askAboutOverflow(result, !!markdown)
    if (!scope.active) return
    if (answer === 'truncate') await importMarkdown(markdown!, true)
    else if (answer === 'keep') await handOff(result)
  }

  const request = exclusive(busy, async (markdown: string, truncate: boolean) => {
    issues.value = []
    let failure: unknown
    try {
      const result = await api.story.importMarkdown({ engine, markdown, truncate })
      if (result?.content) return result
    } catch (error) {
      failure = error
    }
    showDraftingFailure(failure, t('story.import.fail'))
  })

  async function importMarkdown(markdown: string, truncate = false) {
    const result = await request(markdown, truncate)
    if (result) await receive(result, truncate ? undefined : markdown)
  }

  return proxyRefs({ busy, issues, keepComposed, receive, importMarkdown, markSaved })
}
