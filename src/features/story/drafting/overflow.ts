import type { StoryImportResult, StoryOverflow } from '@/api/modules/story-drafting'
import { askConfirm } from '@/shell/dialogs'
import { t } from '@/texts'
import { isOn, readList } from '@/utils/format/values'
import { offerMembership } from './membership'

const labelsOf = (fields: StoryOverflow[]) => fields.map(({ label }) => label).join('、')

/** What to do about fields over the user's limits: take the story as it is, have it cut, or nothing. */
export async function askAboutOverflow(
  result: StoryImportResult,
  canTruncate: boolean,
): Promise<'keep' | 'truncate' | 'stay'> {
  const fields = readList(result.overflow)
  if (!fields.length || result.truncated) return 'keep'

  const lines = fields.map(({ label, actual, limit }) =>
    t('story.import.overflowItem', [label, actual, limit]),
  )
  const question = (advice: string) => ({
    title: t('story.import.overflowTitle'),
    content: `${lines.join('\n')}\n\n${advice}`,
    cancelText: t('story.import.keepAnyway'),
  })
  if (!isOn(result.member))
    return (await offerMembership(question(t('story.import.overflowUpgrade')))) === 'cancel' ? 'keep' : 'stay'

  const truncatable = canTruncate ? fields.filter(field => isOn(field.truncatable)) : []
  if (truncatable.length) {
    const advice = t('story.import.overflowTruncate', [labelsOf(truncatable)])
    const confirmText = t('story.import.doTruncate')
    return (await askConfirm({ ...question(advice), tone: 'warning', confirmText })) ? 'truncate' : 'keep'
  }
  const manual = fields.filter(field => !isOn(field.truncatable))
  const advice = t('story.import.overflowManual', [labelsOf(manual.length ? manual : fields)])
  await askConfirm({ ...question(advice), tone: 'warning' })
  return 'keep'
}
