import { takeImportedStory } from '@/features/story/handover'
import { hasText, normalize } from '@/features/story/script'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { ask } from './dialogs'
import type { Lint } from './saving/actions'
import type { Story } from './story'
import type { View } from './view'

/** Replaces the whole script, with a template or with an imported story. The story keeps its id and engine. */
export function createTemplates(story: Story, view: View, lint: Lint) {
  function replaceScript(content: unknown) {
    story.script = normalize(content)
    lint.clear()
    view.show(1)
  }

  const confirmOverwrite = (title: string) =>
    ask({
      title: t('story.tplOverwriteTitle'),
      content: t('story.tplOverwriteTip', [title]),
      confirmText: t('story.tplOverwriteOk'),
      tone: 'warning',
    })

  return {
    async pick({ title, load }: { title: string; load: () => Promise<unknown> }) {
      if (hasText(story.script) && !(await confirmOverwrite(title))) return
      view.templatesOpen = false
      try {
        replaceScript(await withLoading(t('common.loading'), load()))
        showToast(t('story.tplApplied'), { icon: 'success' })
      } catch {
        showToast(t('story.loadFail'), { icon: 'error' })
      }
    },
    applyImported() {
      const imported = takeImportedStory()
      if (!imported) return
      replaceScript(imported.content)
      showToast(t(imported.truncated ? 'story.import.appliedTruncated' : 'story.import.applied'), {
        duration: 2600,
      })
    },
  }
}
