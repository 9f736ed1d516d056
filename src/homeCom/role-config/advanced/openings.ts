import { proxyRefs, ref } from 'vue'
import type { AgentConfigRecord } from '@/api/modules/agent'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'

const maxOpenings = 15
export const openingMaxChars = 300

/** The replies that are offered when a conversation starts. */
export function createOpenings() {
  const replies = ref<{ id: number; text: string }[]>([])
  const input = ref('')
  let lastId = 0
  const toReply = (text: string | null) => ({ id: ++lastId, text: text ?? '' })

  /** With the one that stands in the field without having been added. */
  function texts() {
    const added = replies.value.map(({ text }) => text)
    return input.value.trim() && added.length < maxOpenings ? [...added, input.value] : added
  }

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
    load(record: AgentConfigRecord) {
      replies.value = (record.openings ?? []).map(toReply)
      input.value = ''
    },
    fields: () => ({ openings: texts() }),
  })
}
