import { clamp } from '@vueuse/core'
import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { rpx } from '@/platform/window'
import { askAction, askConfirm } from '@/shell/dialogs'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { refreshUserInfo } from '@/utils/app/session'
import { chooseImageWithPermission } from '@/utils/media/choose-image'

/** The picture above the feed, kept in the user's record. */
export function createCover() {
  const path = computed(() => userStore.state.userInfo.murmurBackgroundUrl ?? '')
  const expanded = ref(false)
  const scrollTop = ref(0)
  let saveCount = 0

  function load() {
    const before = saveCount
    // Returning from the album reloads the record, whose response must not undo the save that follows.
    if (userStore.isLoggedIn()) void refreshUserInfo(() => saveCount === before)
  }

  async function save(sent: string) {
    try {
      const { data } = await withLoading(t('common.saving'), api.user.updateMurmurBackground(sent))
      saveCount++
      const murmurBackgroundUrl = typeof data === 'string' ? data : (data?.murmurBackgroundUrl ?? sent)
      userStore.setUserInfo({ ...userStore.state.userInfo, murmurBackgroundUrl })
      showToast(t(sent ? 'chat.backgroundSaveSuccess' : 'chat.backgroundClearSuccess'))
    } catch (error) {
      showFailure(error, t('chat.backgroundSaveFailed'))
    }
  }

  async function choose() {
    const [file] = await chooseImageWithPermission()
    if (!file) return
    try {
      await save(await withLoading(t('common.uploading'), api.user.uploadImg(file)))
    } catch (error) {
      showFailure(error, t('chat.backgroundUploadFailed'))
    }
  }

  async function change() {
    const index = path.value
      ? await askAction({ items: [t('murmur.changeBackground'), t('murmur.clearBackground')] })
      : 0
    if (index === 0) await choose()
    const question = { title: t('common.tips'), content: t('murmur.clearBackgroundConfirm') }
    if (index === 1 && (await askConfirm(question))) await save('')
  }

  return proxyRefs({
    path,
    expanded,
    /** Of the feed. */
    scrollTop,
    /** From 0 to 1: how far the cover has been scrolled away. */
    progress: computed(() => clamp(scrollTop.value / (expanded.value ? innerHeight / 2 : rpx(340)), 0, 1)),
    load,
    change,
    collapse() {
      expanded.value = false
      scrollTop.value = 0
    },
  })
}
