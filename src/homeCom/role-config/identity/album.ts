/*
 * Keeps a list of picture paths and one avatar path, both as refs that the returned object
 * unwraps. `load` fills them from a stored record, adding and removing pictures update the two
 * together, and `fields` returns them under the record's own names for saving.
 */
import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { AgentConfigRecord } from '@/api/modules/agent'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { chooseImageWithPermission } from '@/utils/media/choose-image'
import { ossImageUrl } from '@/utils/media/images'

export const albumMax = 9

/** The doll's pictures as object paths. The avatar need not be one of the album's. */
export function createAlbum(cropPortrait: (picture: File) => Promise<File | undefined>) {
  const images = ref<string[]>([])
  const avatar = ref('')
  const isFull = computed(() => images.value.length >= albumMax)

  function load({ agentLogo, agentImages }: AgentConfigRecord) {
    avatar.value = agentLogo ?? ''
    const stored = (agentImages ?? []).filter(path => path !== null && path !== '') as string[]
    // An empty list with an avatar is shown as an album of that one picture.
    images.value = !stored.length && agentLogo ? [agentLogo] : stored.slice(0, albumMax)
  }

  /** A new picture always becomes the avatar. */
  async function addPhoto() {
    if (isFull.value) return showToast(t('roleConfig.albumMaxToast', { n: albumMax }))
    try {
      const [picture] = await chooseImageWithPermission()
      const portrait = picture && (await cropPortrait(picture))
      if (!portrait) return
      avatar.value = await withLoading(t('common.loading'), api.agent.uploadImage(portrait))
      // Checked again because the list can change while cropping and upload are awaited. If it is
      // full by now, the picture is still the avatar but stays out of the album.
      if (!isFull.value) images.value.push(avatar.value)
      showToast(t('roleConfig.avatarUploadSuccess'), { icon: 'success' })
    } catch (error) {
      showFailure(error, t('roleConfig.uploadFailed'))
    }
  }

  function removePhoto(index: number) {
    const [removed] = images.value.splice(index, 1)
    // Removing 'a' from ['a', 'b'] while it is the avatar makes 'b' the avatar; removing the last
    // picture leaves it empty.
    if (removed === avatar.value) avatar.value = images.value[0] ?? ''
  }

  function removeAvatar() {
    const index = images.value.indexOf(avatar.value)
    if (index < 0) avatar.value = ''
    else removePhoto(index)
  }

  return proxyRefs({
    images,
    avatar,
    avatarUrl: computed(() => ossImageUrl(avatar.value)),
    isFull,
    load,
    // Copies the list, so a caller's changes do not reach the album.
    fields: () => ({ agentLogo: avatar.value, agentImages: [...images.value] }),
    addPhoto,
    removePhoto,
    removeAvatar,
  })
}
