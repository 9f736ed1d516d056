import { isAndroidPlatform } from '@/platform/host'

/** Runs `action` for the Enter key, unless it confirms the candidate of an input method. */
export function onEnterKey(event: KeyboardEvent, action: () => unknown) {
  // On Android, candidates are tapped, and the keyboard's "send" key comes while the last word is still composed.
  const isConfirming = event.isComposing && !isAndroidPlatform()
  // WebKit reports the input method only by the key code.
  if (event.key !== 'Enter' || isConfirming || event.keyCode === 229) return
  event.preventDefault() // the key would also press a button that gets the focus meanwhile
  action()
}
