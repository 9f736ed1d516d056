import { computed, proxyRefs, reactive, ref } from 'vue'
import { api } from '@/api'
import type { ProfileUpdate } from '@/api/modules/user'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import type { UserInfo } from '@/store/user'
import { t } from '@/texts'
import { showFailure, succeeds } from '@/utils/app/failure'
import { useUnsavedWork } from '@/utils/app/unsaved-work'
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
  onLoadError?: (error: unknown) => void
}

/** The signed-in user's profile as a form. An update always carries the whole profile. */
export function useProfile({ adjust, toUpdate, onLoadError }: ProfileOptions) {
  const form = reactive(toForm({}))
  const editing = ref(false)
  /** As the service has it. */
  let stored = { ...form }
  const urlOf = useLocalFiles()
  /** Chosen files, shown in place of the stored pictures. */
  const previews = reactive<Partial<Record<PictureField, string>>>({})

  const work = useUnsavedWork({
    read: () => ({ ...form, avatar: undefined, backgroundUrl: undefined }),
    restore(edited) {
      Object.assign(form, edited)
      editing.value = true
    },
    latest: { fetch: fetchForm, show },
  })

  async function fetchForm() {
    const { data } = await api.user.getUserInfo()
    if (!data) throw new Error('the response has no user')
    return toForm(data)
  }

  function show(loaded: ProfileForm) {
    stored = loaded
    Object.assign(form, stored, adjust(stored))
    work.markSaved()
  }

  const loader = useLoader(fetchForm, { onData: show, onError: onLoadError })
  void loader.load()

  /** Guards every change: sending a form that was never loaded would wipe the profile. */
  function beginChange(): boolean {
    if (loader.data)
      loader.cancel() // a reload must not overwrite the change
    else showToast(t(loader.failed ? 'profile.getUserInfoFailed' : 'common.loading'))
    return !!loader.data
  }

  /** Stores what `edit` makes of the latest profile. Reports a failure itself. */
  async function store(edit: () => Promise<ProfileForm>): Promise<boolean> {
    if (!beginChange()) return false
    async function run() {
      const sent = await edit()
      await api.user.changeprofile(toUpdate(sent))
      stored = sent
    }
    return succeeds(withLoading(t('common.saving'), run()), t('profile.saveFailed'))
  }

  /** Stores these fields and no other edits. */
  const send = (changes: Partial<ProfileForm>) => store(async () => ({ ...(await fetchForm()), ...changes }))

  /** Stores the form, perhaps with new pictures, and ends the edit mode. */
  async function save(pictures: Partial<ProfileForm> = {}): Promise<boolean> {
    const isSaved = await store(async () => {
      await work.update()
      Object.assign(form, pictures)
      return { ...form }
    })
    if (!isSaved) return false
    show(stored)
    editing.value = false
    return true
  }

  /** Puts the uploaded picture into the form. Reports a failure itself. */
  async function upload(field: PictureField, file: File): Promise<boolean> {
    try {
      form[field] = await withLoading(t('common.uploading'), api.user.uploadImg(file))
      return true
    } catch (error) {
      showFailure(error, t('profile.uploadFailed'))
      return false
    }
  }

  return proxyRefs({
    form,
    editing,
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
      show(stored)
      previews.avatar = previews.backgroundUrl = undefined
      editing.value = false
    },
  })
}
export type Profile = ReturnType<typeof useProfile>
