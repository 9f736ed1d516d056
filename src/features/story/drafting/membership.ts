import { Crown } from 'lucide-vue-next'
import type { ComposeQuota } from '@/api/modules/story-drafting'
import { askQuestion, type ConfirmOptions } from '@/shell/dialogs'
import { openPage } from '@/shell/pages'
import { t } from '@/texts'

export const membersOnlyCode = 55006
export const dailyLimitCode = 55007

/** Asks a question whose confirm button opens the membership page. */
export async function offerMembership(question: ConfirmOptions) {
  const answer = await askQuestion({ icon: Crown, confirmText: t('story.goMember'), ...question })
  if (answer === 'confirm') void openPage('pages/member/index')
  return answer
}

export const composeMemberQuestion = (quota?: ComposeQuota | null): ConfirmOptions => ({
  title: t('story.compose.memberTitle'),
  content: t('story.compose.memberTip', [quota?.memberDailyLimit ?? 0]),
})
