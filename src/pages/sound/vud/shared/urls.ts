import { api } from '@/api'
import { serviceOrigin } from '@/config'
import { openWebPage } from '@/utils/app/external-link'
import { localeStore } from '@/store/locale'

/** The URL from which an object path is played; a URL passes unchanged. It holds the token: never log it. */
export function streamUrl(path?: string | null): string {
  if (!path) return ''
  return /^(https?|blob|file):/.test(path) ? path : api.soundReproduction.voiceUrl(path)
}

export const openGuide = () =>
  openWebPage(`${serviceOrigin}/vesmoro-voice-clone-guide.html?lang=${localeStore.state.locale}`)
