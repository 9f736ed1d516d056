/** A short haptic tick, where the device supports it. */
export function vibrateShort() {
  navigator.vibrate?.(12)
}
