import { onScopeDispose, watch } from 'vue'
import { removeSpeaker, type Speaker } from '@/platform/audio-focus'
import { useOnScreen } from '@/shell/pages'

/**
 * A source of voices on the calling page. `stop` ends its voice, also one that is still loading: it is called when
 * another one starts, when a recording starts, and when the page is closed. `hide` is called when the page is covered or
 * hidden, and may pause the voice instead.
 */
export function useSpeaker(stop: () => void, hide = stop): Speaker {
  const isOnScreen = useOnScreen()
  const speaker = { isOnScreen, stop }
  watch(isOnScreen, isShown => isShown || hide())
  onScopeDispose(() => removeSpeaker(speaker))
  return speaker
}
