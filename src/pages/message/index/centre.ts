import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { UserMessage } from '@/api/modules/message'
import { storeNotice } from '@/features/messages/notice-record'
import { emitAppEvent } from '@/shell/events'
import { openPage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { succeeds } from '@/utils/app/failure'
import { unread } from '@/utils/app/unread'
import { exclusive } from '@/utils/async/exclusive'
import { toListPage, usePagedList } from '@/utils/async/paged-list'
import {
  categoryOf,
  dividerIndexOf,
  isListed,
  isUnread,
  messageTarget,
  noticeRoute,
  type MessageCategory,
} from './rules'

export function useMessageCentre() {
  // Hidden messages stay in the list, because they count for paging.
  const list = usePagedList(
    async (page, limit) => toListPage((await api.message.getList({ page, limit })).data),
    { key: message => message.id },
  )
  const category = ref<MessageCategory>()
  const markingAll = ref(false)
  const listed = computed(() => list.items.filter(isListed))
  const inCategory = (wanted: MessageCategory) =>
    listed.value.filter(message => categoryOf(message) === wanted)
  const shown = computed(() => (category.value ? inCategory(category.value) : listed.value))
  const hasUnread = computed(() => unread.messages > 0 || listed.value.some(isUnread))

  const markAllRead = exclusive(markingAll, async () => {
    if (!hasUnread.value) return
    if (!(await succeeds(api.message.markAllRead(), t('message.markAllReadFailed')))) return
    for (const message of list.items) message.readStatus = 1
    emitAppEvent('message-unread-changed', 0)
    showToast(t('message.markAllReadSuccess'), { icon: 'success' })
  })

  function open(message: UserMessage) {
    if (isUnread(message)) {
      message.readStatus = 1
      emitAppEvent('message-unread-changed', Math.max(0, unread.messages - 1))
      api.message.markRead(message.id).catch(() => {}) // the next count corrects the badge
    }
    const target = messageTarget(message)
    if (!target) return showToast(t('common.noData'))
    if (target[0] === noticeRoute) storeNotice(message)
    void openPage(...target)
  }

  return proxyRefs({
    list,
    category,
    listed,
    shown,
    hasUnread,
    markingAll,
    dividerIndex: computed(() => dividerIndexOf(shown.value)),
    unreadIn: (wanted: MessageCategory) => inCategory(wanted).filter(isUnread).length,
    markAllRead,
    open,
  })
}
