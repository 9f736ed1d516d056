/** Runs `action` for the Enter key, unless it confirms the candidate of an input method. */
export function onEnterKey(event: KeyboardEvent, action: () => unknown) {
  // WebKit reports the input method only by the key code.
  if (event.key === 'Enter' && !event.isComposing && event.keyCode !== 229) action()
}
