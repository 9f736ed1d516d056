import { removeSavedFile } from '@/platform/saved-files'
import { readStorage, removeStorage, writeStorage } from '@/platform/storage'

const pathKey = 'qvl_cal_bg_img'
/** Whose picture it is, while that user is signed out. Nobody else sees it. */
const ownerKey = 'qvl_cal_bg_user'

/** The saved file of the user's own picture behind the calendar; empty without one. */
export const readCalendarPicture = (): string =>
  readStorage(ownerKey) === undefined ? String(readStorage(pathKey) ?? '') : ''

/** Removes the earlier picture, whoever has chosen it. */
export function setCalendarPicture(path: string) {
  removeSavedFile(readStorage<string>(pathKey) ?? '').catch(() => {})
  writeStorage(pathKey, path)
  removeStorage(ownerKey)
}

/** For a sign-out. */
export function hideCalendarPicture(owner: string) {
  if (readCalendarPicture()) writeStorage(ownerKey, owner)
}

/** For a sign-in: the picture is for its owner only. */
export function returnCalendarPicture(userId: string) {
  const owner = readStorage(ownerKey)
  if (owner === userId) removeStorage(ownerKey)
  else if (owner !== undefined) setCalendarPicture('')
}
