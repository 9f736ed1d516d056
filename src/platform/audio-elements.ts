// iOS plays an audio element only if it was loaded or played in a tap, and remembers that for each element. So a
// few are unlocked in advance and reused: a voice clip, the preloaded next one, music, and a spare.
const poolSize = 4
const idle: HTMLAudioElement[] = []

/** Call once at startup. */
export function unlockAudioOnTap() {
  const unlock = () => {
    while (idle.length < poolSize) idle.push(new Audio())
    for (const audio of idle) audio.load()
  }
  for (const type of ['click', 'touchend']) addEventListener(type, unlock, { capture: true, passive: true })
}

export const takeAudioElement = (): HTMLAudioElement => idle.pop() ?? new Audio()

/** The element must be paused and without a source. */
export function returnAudioElement(audio: HTMLAudioElement) {
  if (idle.push(audio) > poolSize) idle.shift()
}
