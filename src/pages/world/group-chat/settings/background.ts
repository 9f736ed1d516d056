import { clamp } from '@vueuse/core'
import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { askBackground } from '@/features/conversation/ask-background'
import { readStorage, removeStorage, writeStorage } from '@/platform/storage'
import { askConfirm } from '@/shell/dialogs'
import { withLoading } from '@/shell/loading'
import { openPage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import { isOn } from '@/utils/format/values'
import { ossImageUrl } from '@/utils/media/images'
import type { Room } from '../room'

/** % */
export const minOpacity = 10

/** The room's background, for members only. Its path is cached on this device; its opacity exists only there. */
export function createBackground({ roomId, sessionId }: Room, closeSettings: () => void) {
  const owner = `${userStore.storageId('current')}:${roomId || sessionId || 'current'}`
  const pathKey = `groupChatBackground:${owner}`
  const opacityKey = `groupChatBackgroundOpacity:${owner}`
  const path = ref(String(readStorage(pathKey) ?? ''))
  const storedOpacity = parseFloat(String(readStorage(opacityKey)))
  const opacity = ref(Number.isFinite(storedOpacity) ? clamp(Math.round(storedOpacity), minOpacity, 100) : 40)

  /** `data` is undefined until the service has answered. */
  const membership = useLoader(async () => isOn((await api.member.getInfo()).data?.member))
  const isLocked = computed(() => membership.data === false)

  function keep(newPath: string) {
    path.value = newPath
    if (newPath) writeStorage(pathKey, newPath)
    else removeStorage(pathKey)
  }

  const stored = useLoader(() => api.groupChat.getRoom(roomId), {
    onData({ data }) {
      if (data?.chatBackgroundUrl !== undefined) keep(data.chatBackgroundUrl ?? '')
    },
  })
  if (roomId) void stored.load()

  async function offerMembership() {
    closeSettings()
    const question = { title: t('groupChat.backgroundPlusTitle'), content: t('groupChat.backgroundPlusTip') }
    if (await askConfirm({ ...question, confirmText: t('groupChat.backgroundGoMember'), tone: 'gold' }))
      await openPage('pages/member/index')
  }

  async function change() {
    if (!membership.data) return offerMembership()
    const file = await askBackground(!!path.value)
    if (!file) return
    try {
      await save(file === 'clear' ? '' : await withLoading(t('common.uploading'), api.user.uploadImg(file)))
    } catch (error) {
      showFailure(error, t('chat.backgroundUploadFailed'))
    }
  }

  const saving = ref(false)
  const save = exclusive(saving, async (newPath: string) => {
    const before = path.value
    stored.cancel()
    path.value = newPath
    if (!roomId) return
    try {
      const { data } = await api.groupChat.updateRoomBackground(roomId, newPath)
      keep(data?.chatBackgroundUrl ?? newPath)
      showToast(t(path.value ? 'chat.backgroundSaveSuccess' : 'chat.backgroundClearSuccess'), {
        icon: 'success',
      })
    } catch (error) {
      path.value = before
      showFailure(error, t('chat.backgroundSaveFailed'))
    }
  })

  return proxyRefs({
    isLocked,
    saving,
    /** Empty while no background shows. */
    url: computed(() => (isLocked.value ? '' : ossImageUrl(path.value))),
    opacity: computed<number>({
      get: () => opacity.value,
      set: value => writeStorage(opacityKey, (opacity.value = value)),
    }),
    checkMembership: membership.load,
    change,
  })
}
