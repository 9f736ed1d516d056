/** What the tests' init scripts leave on `window` to observe audio. */
interface Window {
  microphone?: MediaStreamTrack
  letMicrophoneOpen(): void
  /** The messages sent to the MP3 encoder. */
  recorded: unknown[]
  /** Taps the output of a call. */
  callOutput?: AnalyserNode
  /** For each played sound, whether it was audible. */
  sounds: string[]
  /** Every media element that was played. */
  players: Set<HTMLMediaElement>
}
