import { proxyRefs, ref } from 'vue'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import type { LoadedRecord } from '../section'

const maxOpenings = 15
export const openingMaxChars = 300

/** The replies that are offered when a conversation starts. */
export function createOpenings() {
  const replies = ref<{ id: number; text: string }[]>([])
  const input = ref('')
  let lastId = 0
  const toReply = (text: string | null) => ({ id: ++lastId, text: text ?? '' })

  function add() {
    if (replies.value.length >= maxOpenings) return showToast(t('roleConfig.replyMaxTip'))
    if (!input.value) return showToast(t('roleConfig.inputContentPlease'))
    replies.value.push(toReply(input.value))
    input.value = ''
  }

  return proxyRefs({
    replies,
    input,
    add,
    remove: (index: number) => void replies.value.splice(index, 1),
    load({ openings, typed }: LoadedRecord) {
      replies.value = (openings ?? []).map(toReply)
      input.value = typed?.opening ?? ''
    },
    fields: () => ({ openings: replies.value.map(({ text }) => text) }),
    typed: () => ({ opening: input.value || undefined }),
  })
}
