/*
 * Connects the profile form with its dialogs, toasts and picture uploads. The edited fields are
 * sent together by `saveProfile`, whereas a new picture or a background reset is sent at once and
 * on its own. Each successful change ends in `announceSaved`, which refreshes the user data and
 * then informs the rest of the app.
 */
import { pictureSavedKeys, useProfile, type PictureField } from '@/features/profile/profile'
import { askAction, askConfirm } from '@/shell/dialogs'
import { emitAppEvent } from '@/shell/events'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { refreshUserInfo } from '@/utils/app/session'
import { chooseImageWithPermission } from '@/utils/media/choose-image'

export function useProfileEditor() {
  const profile = useProfile({
    // A nickname that merely repeats the username counts as not set.
    adjust: ({ nickname, username }) => ({ nickname: nickname === username ? '' : nickname }),
    toUpdate: ({ nickname, sex, birthday, hobbies, bio, avatar, backgroundUrl }) => ({
      nickname: nickname.trim(),
      sex: Number(sex) || '',
      birthday,
      hobbies,
      bio,
      avatar,
      backgroundUrl,
    }),
    onLoadError: error => showFailure(error, t('profile.getUserInfoFailed')),
  })

  async function announceSaved(message: string) {
    showToast(message, { icon: 'success' })
    // The event comes after the refresh, and not at all if that reports no success, so listeners
    // are not called while the user data is still old.
    if (await refreshUserInfo()) emitAppEvent('user-profile-updated')
  }

  async function saveProfile() {
    if (!profile.form.nickname.trim()) return showToast(t('profile.nicknameRequired'), { icon: 'error' })
    if (await profile.save()) await announceSaved(t('profile.saveSuccess'))
  }

  async function cancelEdit() {
    profile.discardEdits()
    await profile.loader.load()
  }

  async function changePicture(field: PictureField) {
    if (!profile.beginChange()) return
    const onCancel = () => showToast(t('profile.chooseImageFailed'), { icon: 'error' })
    const [file] = await chooseImageWithPermission({ onCancel })
    if (!file) return
    profile.preview(field, file)
    // The order matters: `profile.form[field]` is read only once the upload has succeeded, and a
    // failed upload sends nothing.
    if ((await profile.upload(field, file)) && (await profile.send({ [field]: profile.form[field] })))
      await announceSaved(t(pictureSavedKeys[field]))
  }

  async function resetBackground() {
    if (!(await profile.send({ backgroundUrl: '' }))) return
    // Cleared only after the request has succeeded, so a failed reset leaves the picture on show.
    profile.form.backgroundUrl = profile.previews.backgroundUrl = ''
    await announceSaved(t('profile.backgroundResetSuccess'))
  }

  async function onCoverTap() {
    // Without a background there is nothing to reset, so the menu is skipped.
    if (!profile.pictures.backgroundUrl) return changePicture('backgroundUrl')
    const choice = await askAction({
      title: t('profile.homeBackground'),
      items: [t('profile.changeBackground'), { text: t('profile.resetBackground'), tone: 'danger' }],
    })
    if (choice === 0) return changePicture('backgroundUrl')
    const question = { title: t('common.tips'), content: t('profile.resetBackgroundConfirm') }
    // 0 and 1 are positions in `items`, so a new order of the entries needs both tests changed.
    if (choice === 1 && (await askConfirm({ ...question, tone: 'warning' }))) await resetBackground()
  }

  return { profile, saveProfile, cancelEdit, changePicture, onCoverTap }
}
