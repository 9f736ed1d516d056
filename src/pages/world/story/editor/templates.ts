import type { TemplateChoice } from '@/features/story/templates/TemplateSheet.vue'
import { hasText, normalize } from '@/features/story/script'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { ask } from './dialogs'
import type { Lint } from './saving/actions'
import type { Story } from './story'
import type { View } from './view'

export function createTemplates(story: Story, view: View, lint: Lint) {
  const confirmOverwrite = (title: string) =>
    ask({
      title: t('story.tplOverwriteTitle'),
      content: t('story.tplOverwriteTip', [title]),
      confirmText: t('story.tplOverwriteOk'),
      tone: 'warning',
    })

  return {
    /** Replaces the whole script. The story keeps its id and engine. */
    async pick({ title, load }: TemplateChoice) {
      if (hasText(story.script) && !(await confirmOverwrite(title))) return
      view.templatesOpen = false
      try {
        story.script = normalize(await withLoading(t('common.loading'), load()))
      } catch (error) {
        return showFailure(error, t('story.loadFail'))
      }
      lint.clear()
      view.show(1)
      showToast(t('story.tplApplied'), { icon: 'success' })
    },
  }
}
