import { nativePlugin } from './host'

/** Whether this device can hold a voice call; the sound of a call runs in the phone's own plugin. */
export function isVoiceCallSupported(): boolean {
  try {
    return !!nativePlugin<{ isSupportedByJs(): boolean }>('vesmoroVoiceCall')?.isSupportedByJs()
  } catch {
    return false
  }
}
