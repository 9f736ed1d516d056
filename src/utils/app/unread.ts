import { reactive, readonly, watch } from 'vue'
import { api } from '@/api'
import { emitAppEvent, onAppEvent } from '@/shell/events'
import { userStore } from '@/store/user'

const state = reactive({ murmurs: 0, messages: 0, checkinPending: false })
/** The signed-in user's unread counts, shown as dots in the bottom bar. */
export const unread = readonly(state)

/** Requests only for a signed-in user, and drops the response if the user has changed. Failures are ignored. */
async function ask<Data>(call: () => Promise<{ data: Data }>, take: (data: Data) => void) {
  const { id } = userStore.state.userInfo
  if (!id) return
  try {
    const { data } = await call()
    if (userStore.state.userInfo.id === id) take(data)
  } catch {}
}

const takeMessages = (count: unknown) => (state.messages = Number(count) || 0)

/** The feed was read after the latest request for its count, whose response is therefore outdated. */
let isFeedRead = false

function refreshCounts() {
  isFeedRead = false
  void ask(api.murmur.unreadCount, count => (state.murmurs = isFeedRead ? 0 : Number(count) || 0))
  void ask(api.message.getUnreadCount, takeMessages)
}

/** Reloads `unread.messages` after messages were read. */
export const syncUnreadMessages = () =>
  ask(api.message.getUnreadCount, count => emitAppEvent('message-unread-changed', Number(count) || 0))

let checkinRequest: ReturnType<typeof api.wa.getCheckin> | undefined

/** Today's check-in. The bottom bar and the page above it ask at the same time and share one request. */
export const fetchCheckin = () =>
  (checkinRequest ??= api.wa.getCheckin().finally(() => (checkinRequest = undefined)))

let isInUse = false

export function refreshUnread() {
  isInUse = true
  refreshCounts()
  void ask(fetchCheckin, checkin => checkin && (state.checkinPending = !checkin.checkedIn))
}

watch(
  () => userStore.state.userInfo.id,
  () => {
    Object.assign(state, { murmurs: 0, messages: 0, checkinPending: false })
    checkinRequest = undefined
    if (isInUse) refreshUnread() // else the first bottom bar will
  },
)
onAppEvent('push-received', refreshCounts)
onAppEvent('MURMUR_READ', () => {
  isFeedRead = true
  state.murmurs = 0
})
onAppEvent('message-unread-changed', takeMessages)
onAppEvent('wa-checkin-changed', checkedIn => (state.checkinPending = !checkedIn))
