import { api } from '@/api'
import { userStore } from '@/store/user'

/** Renews what the service tells every client. Never rejects: without an answer the old values stay. */
export async function fetchPubConfig() {
  try {
    const { code, data } = await api.user.getPubConfig()
    if (code === 0 && data) userStore.setPubConfig(data)
  } catch (error) {
    console.warn('[session] public config not renewed', error)
  }
}
