import { computed, proxyRefs, reactive, ref } from 'vue'
import { api } from '@/api'
import type { ProfileUpdate } from '@/api/modules/user'
import { showToast } from '@/shell/toast'
import { userStore, type UserInfo } from '@/store/user'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useLoader } from '@/utils/async/loader'
import { useLocalFiles } from '@/utils/media/local-files'

export type ProfileForm = Required<ProfileUpdate>
export type PictureField = 'avatar' | 'backgroundUrl'

export const pictureSavedKeys = {
  avatar: 'profile.avatarUpdateSuccess',
  backgroundUrl: 'profile.backgroundUpdateSuccess',
}

const toForm = (user: UserInfo): ProfileForm => ({
  username: user.username ?? '',
  nickname: user.nickname ?? '',
  sex: user.sex || '',
  birthday: user.birthday?.split(' ')[0] ?? '',
  hobbies: user.hobbies ?? '',
  bio: user.bio ?? '',
  levelAlias: user.levelAlias ?? '',
  avatar: user.avatar ?? '',
  backgroundUrl: user.backgroundUrl ?? '',
})

interface ProfileOptions {
  /** The page's own reading of the loaded fields. */
  adjust: (loaded: ProfileForm) => Partial<ProfileForm>
  toUpdate: (form: ProfileForm) => ProfileUpdate
  onLoadError?: () => void
}

/** The signed-in user's profile as a form. An update always carries the whole form. */
export function useProfile({ adjust, toUpdate, onLoadError }: ProfileOptions) {
  const form = reactive(toForm({}))
  const editing = ref(false)
  const saving = ref(false)
  const updatesInFlight = ref(0)
  /** The form as the service has it. */
  let stored = { ...form }

  const loader = useLoader(
    async () => {
      const { data } = await api.user.getUserInfo()
      if (!data) throw new Error('the response has no user')
      return toForm(data)
    },
    {
      onData(loaded) {
        stored = { ...loaded, ...adjust(loaded) }
        Object.assign(form, stored)
      },
      onError: onLoadError,
    },
  )
  void loader.load()

  /** Guards every change: sending a form that was never loaded would wipe the profile. */
  function beginChange(): boolean {
    if (loader.data)
      loader.cancel() // a reload must not overwrite the change
    else showToast(t(loader.failed ? 'profile.getUserInfoFailed' : 'common.loading'))
    return !!loader.data
  }

  /** Reports a failure itself. */
  async function send(): Promise<boolean> {
    if (!beginChange()) return false
    const sent = { ...form }
    updatesInFlight.value++
    try {
      await api.user.changeprofile(toUpdate(sent))
      stored = sent
      return true
    } catch (error) {
      showFailure(error, t('profile.saveFailed'))
      return false
    } finally {
      updatesInFlight.value--
    }
  }

  /** Sends the form and ends the edit mode. */
  async function save(): Promise<boolean> {
    saving.value = true
    const saved = await send()
    saving.value = false
    if (saved) editing.value = false
    return saved
  }

  const urlOf = useLocalFiles()
  /** Chosen files, shown in place of the stored pictures. */
  const previews = reactive<Partial<Record<PictureField, string>>>({})
  const latestUploads: Partial<Record<PictureField, File>> = {}

  /**
   * Puts the uploaded picture into the form. False after a failure, which it reports, when a newer picture was chosen,
   * and when the login has changed: the form must not reach another account.
   */
  async function upload(field: PictureField, file: File): Promise<boolean> {
    const { token } = userStore.state
    latestUploads[field] = file
    try {
      const path = await api.user.uploadImg(file)
      if (latestUploads[field] !== file || token !== userStore.state.token) return false
      form[field] = path
      return true
    } catch (error) {
      showFailure(error, t('profile.uploadFailed'))
      return false
    }
  }

  return proxyRefs({
    form,
    editing,
    saving,
    /** Edits that are on their way to the service cannot be discarded. */
    canDiscard: computed(() => !updatesInFlight.value),
    loader,
    previews,
    /** Object paths or local URLs. */
    pictures: computed(() => ({
      avatar: previews.avatar || form.avatar,
      backgroundUrl: previews.backgroundUrl || form.backgroundUrl,
    })),
    beginChange,
    send,
    save,
    upload,
    preview: (field: PictureField, file: File) => (previews[field] = urlOf(file)),
    edit: () => (editing.value = beginChange()),
    discardEdits() {
      Object.assign(form, stored)
      previews.avatar = previews.backgroundUrl = undefined
      editing.value = false
    },
  })
}
export type Profile = ReturnType<typeof useProfile>
