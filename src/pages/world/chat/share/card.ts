/*
 * Reduces a shared group conversation to what the card displays, with all texts resolved, so that
 * the layout only has to place them.
 */
import type { ChatSharePayload } from '@/features/conversation/share-stash'
import { t } from '@/texts'

export type GroupPayload = Extract<ChatSharePayload, { kind: 'group' }>
export type Card = ReturnType<typeof describeCard>

export interface Speaker {
  name: string
  avatar: string
}

/** The texts and speakers that the card shows. */
export function describeCard({ roomName, memberCount, memberAvatars, messages }: GroupPayload) {
  const placeholders: Record<string, string> = {
    image: t('foster.imageMessage'),
    voice: t('foster.voiceMessage'),
  }
  // Blank text is replaced by the placeholder for its type; for a type without one, the bubble
  // stays empty.
  const bubbles = messages.map(({ role, type, text, name = '', avatar = '' }) => ({
    isMine: role === 'me',
    text: text.trim() || (placeholders[type] ?? ''),
    name,
    avatar,
  }))
  // Keeps the first bubble of each name and skips the user and unnamed speakers. Names alone are
  // compared, so two dolls with the same name count as one.
  const speakers: Speaker[] = bubbles
    .filter(({ isMine, name }) => !isMine && name)
    .filter(({ name }, index, all) => all.findIndex(other => other.name === name) === index)
  const headTitle = roomName || t('groupChat.chatTitle')
  return {
    bubbles,
    headTitle,
    headAvatars: (memberAvatars.length ? memberAvatars : speakers).slice(0, 4),
    headSubText: memberCount > 0 ? t('chat.shareGroupMembers', { count: memberCount }) : '',
    continueScanText: t('chat.shareContinueScanGroup', { name: headTitle }),
  }
}
