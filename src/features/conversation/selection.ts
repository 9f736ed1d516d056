import { computed, ref } from 'vue'
import type { Id } from '@/api/call'
import { isOutcomeUnknown } from '@/api/errors'
import { askConfirm } from '@/shell/dialogs'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'

export const shareMaxCount = 20

export type SelectionPurpose = 'delete' | 'share'

/** Selection mode of a message list, for deleting or sharing several messages. */
export function useSelection<Message extends { id: string }>(
  messages: () => readonly Message[],
  canSelect: (message: Message, purpose: SelectionPurpose) => boolean,
) {
  /** Undefined outside selection mode. */
  const purpose = ref<SelectionPurpose>()
  const selectedIds = ref<readonly string[]>([])
  const isMsgSelected = ({ id }: Message) => selectedIds.value.includes(id)
  const isSelectable = (message: Message) => !!purpose.value && canSelect(message, purpose.value)
  /** In list order. */
  const selected = computed(() => messages().filter(isMsgSelected))

  function enterSelectionMode(message: Message, newPurpose: SelectionPurpose) {
    purpose.value = newPurpose
    selectedIds.value = [message.id]
  }

  function exitSelectionMode() {
    purpose.value = undefined
    selectedIds.value = []
  }

  function onMsgRowTap(message: Message) {
    if (!isSelectable(message)) return
    const others = selectedIds.value.filter(id => id !== message.id)
    if (isMsgSelected(message)) selectedIds.value = others
    else if (purpose.value === 'share' && others.length >= shareMaxCount)
      showToast(t('chat.shareSelectMax', { max: shareMaxCount }))
    else selectedIds.value = [...others, message.id]
  }

  return {
    purpose,
    selected,
    isMsgSelected,
    isSelectable,
    enterSelectionMode,
    exitSelectionMode,
    onMsgRowTap,
  }
}

export const askDeleteMessages = (count: number) =>
  askConfirm({
    title: t('chat.deleteTitle'),
    content: t('chat.deleteConfirm', { count }),
    confirmText: t('common.delete'),
    tone: 'danger',
  })

/**
 * Deletes messages on the service, and returns whether all of them were found. After a lost response the request is sent
 * again, which does no harm; the messages may be gone by then.
 */
export async function deleteRows(
  ids: Id[],
  request: (ids: Id[]) => Promise<{ data: { deleted?: number | null } | null }>,
): Promise<boolean> {
  try {
    return ((await request(ids)).data?.deleted ?? ids.length) >= ids.length
  } catch (error) {
    if (!isOutcomeUnknown(error)) throw error
    await request(ids)
    return true
  }
}
