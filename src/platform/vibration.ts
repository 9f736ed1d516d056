/** A short light tick under the finger, where the device can. */
export function vibrateShort() {
  navigator.vibrate?.(12)
}
