import type { GroupTurnResult } from '@/api/modules/groupChat'
import type { GroupMember } from '@/features/group-chat/session'
import { fromReply, type MessageList } from '../messages/message'
import type { Playback } from '../messages/playback'
import { diversifyReplies } from './similarity'

export type ShowReplies = ReturnType<typeof createShowReplies>

/** Returns a function that appends and plays the replies of a turn, and returns how many it kept. */
export const createShowReplies =
  (list: MessageList, members: GroupMember[], playback: Playback) =>
  ({ replies, messages, turnId }: GroupTurnResult): number => {
    const earlier = list.messages
      .filter(({ role, pending }) => role === 'doll' && !pending)
      .map(({ text }) => text)
    const known = new Set(list.all.flatMap(({ historyIds = [] }) => historyIds))
    const received = (replies ?? messages ?? [])
      .filter(({ id }) => !id || !known.has(id))
      .map(reply => list.pushMessage(fromReply(reply, members, turnId)))
    const kept = diversifyReplies(received, earlier)
    list.hide(received.filter(reply => !kept.includes(reply)))
    void list.follow()
    playback.enqueue(kept)
    return kept.length
  }
