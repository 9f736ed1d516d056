import { api } from '@/api'
import { userStore } from '@/store/user'

/** Reloads the public configuration. Never rejects: after a failure the old values stay. */
export async function fetchPubConfig() {
  try {
    const { code, data } = await api.user.getPubConfig()
    if (code === 0 && data) userStore.setPubConfig(data)
  } catch (error) {
    console.warn('[session] public config not renewed', error)
  }
}
