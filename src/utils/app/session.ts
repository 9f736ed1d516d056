import { api } from '@/api'
import { describeError } from '@/platform/log'
import { userStore, type UserInfo } from '@/store/user'

/** Reloads the public configuration. Never rejects: after a failure the old values stay. */
export async function fetchPubConfig() {
  try {
    const { code, data } = await api.user.getPubConfig()
    if (code === 0 && data) userStore.setPubConfig(data)
  } catch (error) {
    console.warn('[session] public config not renewed', describeError(error))
  }
}

/** Reloads the signed-in user's record into the store. Never rejects; false when nothing was stored. */
export async function refreshUserInfo(accept = (_user: UserInfo) => true): Promise<boolean> {
  const { token } = userStore.state
  try {
    const { data } = await api.user.getUserInfo()
    if (!data || token !== userStore.state.token || !accept(data)) return false
    userStore.setUserInfo(data)
    return true
  } catch (error) {
    console.warn('[session] user record not renewed', describeError(error))
    return false
  }
}
