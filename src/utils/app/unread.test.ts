import { nextTick } from 'vue'
import { expect, test, vi } from 'vitest'
import { api } from '@/api'
import { emitAppEvent } from '@/shell/events'
import { userStore } from '@/store/user'
import { refreshUnread, unread } from './unread'

test('unread counts belong to the signed-in user and follow the app events', async () => {
  const answer = (data: unknown) => async () => ({ data }) as never
  const murmurs = vi.spyOn(api.murmur, 'unreadCount').mockImplementation(answer(2))
  vi.spyOn(api.message, 'getUnreadCount').mockImplementation(answer('3'))
  const checkin = vi.spyOn(api.wa, 'getCheckin').mockImplementation(answer({ checkedIn: false }))

  refreshUnread() // signed out: asks nothing
  userStore.setUserInfo({ userId: 1 })
  await vi.waitFor(() => expect(unread).toEqual({ murmurs: 2, messages: 3, checkinPending: true }))
  emitAppEvent('MURMUR_READ')
  emitAppEvent('message-unread-changed', Number.NaN)
  emitAppEvent('wa-checkin-changed', true)
  expect(unread).toEqual({ murmurs: 0, messages: 0, checkinPending: false })

  emitAppEvent('push-received', {})
  await vi.waitFor(() => expect(unread).toEqual({ murmurs: 2, messages: 3, checkinPending: false }))
  expect(checkin).toHaveBeenCalledTimes(1)

  // A response that arrives after the logout is dropped.
  let late = (_: unknown) => {}
  murmurs.mockImplementation(() => new Promise(resolve => (late = resolve)) as never)
  emitAppEvent('push-received', {})
  userStore.clearAuth()
  late({ data: 9 })
  await nextTick()
  expect(unread).toEqual({ murmurs: 0, messages: 0, checkinPending: false })
})
