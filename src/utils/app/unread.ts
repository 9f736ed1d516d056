import { reactive, readonly, watch } from 'vue'
import { api } from '@/api'
import { onAppEvent } from '@/shell/events'
import { userStore } from '@/store/user'

const state = reactive({ murmurs: 0, messages: 0, checkinPending: false })
/** What waits for the signed-in user; the bottom bar marks it with dots. */
export const unread = readonly(state)

/** Only a signed-in user is asked about, and only that user's answer counts. A failure changes nothing. */
async function ask<Data>(call: () => Promise<{ data: Data }>, take: (data: Data) => void) {
  const { id } = userStore.state.userInfo
  if (!id) return
  try {
    const { data } = await call()
    if (userStore.state.userInfo.id === id) take(data)
  } catch {}
}

const takeMessages = (count: unknown) => (state.messages = Number(count) || 0)

function refreshCounts() {
  void ask(api.murmur.unreadCount, count => (state.murmurs = Number(count) || 0))
  void ask(api.message.getUnreadCount, takeMessages)
}

export function refreshUnread() {
  refreshCounts()
  void ask(api.wa.getCheckin, checkin => checkin && (state.checkinPending = !checkin.checkedIn))
}

watch(
  () => userStore.state.userInfo.id,
  id => {
    Object.assign(state, { murmurs: 0, messages: 0, checkinPending: false })
    if (id) refreshUnread()
  },
)
onAppEvent('push-received', refreshCounts)
onAppEvent('MURMUR_READ', () => (state.murmurs = 0))
onAppEvent('message-unread-changed', takeMessages)
onAppEvent('wa-checkin-changed', checkedIn => (state.checkinPending = !checkedIn))
