import { computed, proxyRefs } from 'vue'
import { api } from '@/api'
import { isMurmurNotification } from '@/features/messages/message'
import { useAppEvent } from '@/shell/events'
import { userStore } from '@/store/user'
import { useLoader } from '@/utils/async/loader'

/** The unread murmur notifications, for the bell and the pill below the cover. */
export function createNotifications() {
  const loader = useLoader(async () => {
    const { data } = await api.message.getList({
      page: 1,
      limit: 100,
      type: 1,
      category: 'comment',
      readStatus: 0,
    })
    return data?.list?.filter(isMurmurNotification)
  })
  const messages = computed(() => loader.data ?? [])

  function load() {
    if (userStore.isLoggedIn()) void loader.load()
  }
  useAppEvent('push-received', load)

  return proxyRefs({
    unread: computed(() => messages.value.length),
    /** The one whose doll the pill shows. */
    preview: computed(
      () =>
        messages.value.find(one => one.agentId || one.senderAgentId || one.agentLogo || one.agentAvatar) ??
        messages.value.at(0),
    ),
    load,
    clear() {
      loader.cancel()
      loader.data = undefined
    },
  })
}
