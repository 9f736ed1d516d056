import { getCurrentScope, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { StoryImportResult } from '@/api/modules/story-drafting'
import { askConfirm } from '@/shell/dialogs'
import { replacePage, useClosePage } from '@/shell/pages'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { readList } from '@/utils/format/values'
import { keepImportedStory } from '../handover'
import { askAboutOverflow } from './overflow'

/** Takes an imported or composed story to the editor. After the page has closed it neither asks nor navigates. */
export function useDraftImport(engine: string) {
  const scope = getCurrentScope()!
  const closePage = useClosePage()
  const busy = ref(false)
  /** What the author still has to mend in the latest story. */
  const issues = ref<string[]>([])

  function keep({ content, truncated = false, ...result }: StoryImportResult, owner = userStore.storageId()) {
    if (content) keepImportedStory({ engine: result.engine || engine, content, truncated, owner })
  }

  const openEditor = (engine: string) =>
    closePage({ by: () => replacePage('pages/world/story/editor/index', { engine, imported: 1 }) })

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
    if (proceeds) openEditor(result.engine || engine)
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
    showFailure(failure, t('story.import.fail'))
  })

  async function importMarkdown(markdown: string, truncate = false) {
    const result = await request(markdown, truncate)
    if (result) await receive(result, truncate ? undefined : markdown)
  }

  return proxyRefs({ busy, issues, keep, receive, importMarkdown, openEditor })
}
