import { reactive, readonly, ref } from 'vue'
import { clientAppVersion } from '@/config'
import { readStorage, removeStorage, writeStorage } from '@/platform/storage'
import { emitAppEvent } from '@/shell/events'
import { confirmClosingAll, restartAt } from '@/shell/pages'
import { hideCalendarPicture, returnCalendarPicture } from './calendar-picture'

export interface UserInfo {
  id?: string | number
  /** In place of `id`, in some replies; the store sets `id`. */
  userId?: string | number
  username?: string
  nickname?: string
  avatar?: string
  mobile?: string
  phone?: string
  email?: string
  backgroundUrl?: string
  sex?: number | string
  birthday?: string
  hobbies?: string
  bio?: string
  levelAlias?: string
  superAdmin?: number
  murmurBackgroundUrl?: string
  [field: string]: unknown
}

/** The public configuration, available without a login. */
export interface PubConfig {
  version: string
  name: string
  year: string
  beianIcpNum: string | null
  beianGaNum: string | null
  beianSuanfaNum: string | null
  allowUserRegister: boolean
  enableMobileRegister: boolean
  enableInvite: boolean
  loginAgeConfirmationEnabled: boolean
  /** Only an explicit false switches the doll songs off. */
  dollSongEnabled: boolean
  newAppUserLoginPopup: unknown
  mobileAreaList: { name: string; key: string }[]
  exportGuideUrl?: string
}

const state = reactive({
  /** What requests carry after "Bearer". */
  token: '',
  /** The service has refused the token. The user stays signed in on screen, and signs in again when it matters. */
  isExpired: false,
  userInfo: {} as UserInfo,
  isSuperAdmin: false,
  pubConfig: {
    version: clientAppVersion,
    name: 'Quenvale',
    year: '',
    // The service writes a missing number as this word, and the footers test for it.
    beianIcpNum: 'null',
    beianGaNum: 'null',
    beianSuanfaNum: null,
    allowUserRegister: false,
    enableMobileRegister: false,
    enableInvite: false,
    loginAgeConfirmationEnabled: false,
    dollSongEnabled: true,
    newAppUserLoginPopup: null,
    mobileAreaList: [],
  } as PubConfig,
})

/** The token inside what the service, or an older version of the app, may have wrapped in a record or in JSON. */
function unwrapToken(stored: unknown): string {
  if (typeof stored === 'string' && stored.startsWith('{')) {
    try {
      return unwrapToken(JSON.parse(stored)) || stored
    } catch {
      return stored
    }
  }
  const { accessToken, token } = Object(stored) as { accessToken?: unknown; token?: unknown }
  const text = typeof stored === 'object' ? accessToken || token : stored
  return typeof text === 'string' ? text : ''
}

function setToken(stored: unknown) {
  state.token = unwrapToken(stored)
  state.isExpired = false
  writeStorage('token', state.token)
  if (state.token) writeStorage('hasLoggedInBefore', true)
}

/** The user's part of per-user storage keys. */
const storageId = (signedOut = 'guest') => String(state.userInfo.id ?? state.userInfo.username ?? signedOut)

function setUserInfo(record: UserInfo) {
  const userInfo = { ...record, id: record.id ?? record.userId }
  state.userInfo = userInfo
  state.isSuperAdmin = userInfo.superAdmin === 1
  writeStorage('userInfo', userInfo)
  writeStorage('isSuperAdmin', state.isSuperAdmin)
  returnCalendarPicture(storageId())
}

/** Storage keys that hold an account's data without the user's id in the key. The next user must not find them. */
const accountKeys = [
  'noticeDetail',
  'worldSearchHistory',
  'planSearchHistory',
  'itemSearchHistory',
  'murmurFeedEnabled',
  'groupChatMembers',
  'avatar_unity_model_payload',
  'unsavedWork',
  'typedTexts',
]

/** Tells one user from the next since the app started. A login that the same user renews keeps its number. */
const loginNumber = ref(0)

/** Clears the login on this device. The language and "hasLoggedInBefore" stay. */
function clearAuth() {
  if (state.token) {
    loginNumber.value++
    for (const key of accountKeys) removeStorage(key)
    hideCalendarPicture(storageId())
  }
  state.token = ''
  state.isExpired = false
  state.userInfo = {}
  state.isSuperAdmin = false
  for (const key of ['token', 'userInfo', 'isSuperAdmin']) removeStorage(key)
}

/** Parses a flag in any of the service's spellings: true, 1, "yes", "on" … */
export function parseFlagValue(value: unknown): boolean {
  if (typeof value !== 'string') return Boolean(value)
  return !['false', '0', 'no', 'n', 'off', 'disabled', ''].includes(value.trim().toLowerCase())
}

/** Merges a reply into the configuration; fields that it lacks keep their values. */
function setPubConfig(record: Record<string, unknown>) {
  const names = ['enableInvite', 'inviteEnabled', 'invite_enabled']
  const invite = [record, Object(record.app) as Record<string, unknown>]
    .flatMap(part => names.map(name => part[name]))
    .find(value => value != null)
  Object.assign(state.pubConfig, record, { version: clientAppVersion })
  if (invite !== undefined) state.pubConfig.enableInvite = parseFlagValue(invite)
  const { name } = state.pubConfig
  if (!name || String(name).toLowerCase() === 'vesmoro-server') state.pubConfig.name = 'Quenvale'
}

export const userStore = {
  state: readonly(state),
  isLoggedIn: () => state.token !== '',
  /** Whether this is the signed-in user's id, which the service sends as a number or a text. */
  isSelf: (userId?: string | number | null) =>
    state.token !== '' && !!userId && String(userId) === String(state.userInfo.id),
  /** Changes when a user signs out, and when somebody else signs in after a login has expired. */
  loginNumber: () => loginNumber.value,
  storageId,
  setToken,
  setUserInfo,
  setPubConfig,
  clearAuth,
  /** Marks the login as expired, unless a newer one has replaced it. */
  expire(token: string) {
    if (token === state.token) state.isExpired = true
  },
  /** Restores the stored login unchecked; the first 401 reveals that it has expired. */
  restore() {
    const stored = readStorage('token')
    if (!unwrapToken(stored)) return
    setToken(stored)
    const userInfo = readStorage<UserInfo>('userInfo')
    if (userInfo && typeof userInfo === 'object') setUserInfo(userInfo)
  },
  async logout() {
    if (await confirmClosingAll()) await userStore.endLogin()
  },
  /** Like `logout`, without a question about unsaved work. */
  async endLogin() {
    emitAppEvent('user-logout') // before the token is cleared: listeners need it for their last requests
    clearAuth()
    await restartAt('pages/auth/login/index')
  },
}
