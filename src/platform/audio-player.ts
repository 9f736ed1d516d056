import { nativePlugin } from './host'

/** Where the phone sends its sound; a browser decides that by itself. */
interface AudioRoute {
  /** Plays beside other apps, and though the phone is switched to silent. */
  activatePlayback(): void
  /** Leaves the mode that a call has put the loudspeaker into. */
  releaseCallMode(): void
}

let isCallActive = () => false

/** Whoever holds the app's calls says here whether one is running: it keeps the phone's call mode. */
export const setCallActivity = (ask: () => boolean) => void (isCallActive = ask)

function prepareRoute() {
  const route = nativePlugin<AudioRoute>('audioRoute')
  try {
    route?.activatePlayback()
    if (!isCallActive()) route?.releaseCallMode()
  } catch {} // it is then heard where the phone sends it
}

interface AudioEvents {
  play: void
  pause: void
  ended: void
  error: MediaError | Error
  /** Seconds. */
  timeUpdate: { currentTime: number; duration: number }
}
type Listener = (payload: any) => void

/** Plays one sound: a web address, a data URL or a temporary file. */
export class AudioPlayer {
  private audio?: HTMLAudioElement
  private readonly listeners = new Map<keyof AudioEvents, Listener[]>()
  private failed = false

  constructor(readonly src: string) {
    const audio = (this.audio = new Audio(src))
    audio.onplay = () => this.emit('play')
    audio.onpause = () => this.emit('pause')
    audio.onended = () => this.emit('ended')
    audio.onerror = () => this.fail(audio.error!)
    audio.ontimeupdate = audio.ondurationchange = () =>
      this.emit('timeUpdate', { currentTime: audio.currentTime, duration: this.getDuration() })
  }

  on<K extends keyof AudioEvents>(event: K, listener: (payload: AudioEvents[K]) => void): this {
    this.listeners.set(event, [...(this.listeners.get(event) ?? []), listener])
    return this
  }

  play() {
    prepareRoute()
    this.failed = false
    this.audio?.play().catch((error: Error) => {
      if (error.name !== 'AbortError') this.fail(error) // a pause or another play came first
    })
  }

  pause() {
    this.audio?.pause()
  }

  stop() {
    this.pause()
    this.seek(0)
  }

  seek(seconds: number) {
    if (this.audio) this.audio.currentTime = seconds
  }

  /** 0 to 1. */
  setVolume(volume: number) {
    if (this.audio) this.audio.volume = volume
  }

  /** Begins anew at its end, which is then no end. */
  setLoop(on: boolean) {
    if (this.audio) this.audio.loop = on
  }

  getCurrentTime(): number {
    return this.audio?.currentTime ?? 0
  }

  /** 0 until it is known. */
  getDuration(): number {
    const duration = this.audio?.duration ?? 0
    return Number.isFinite(duration) ? duration : 0
  }

  /** Ends the sound for good; nobody hears of it. */
  destroy() {
    this.listeners.clear()
    this.audio?.pause()
    this.audio?.removeAttribute('src')
    this.audio?.load()
    this.audio = undefined
  }

  /** One attempt fails once, though the browser reports it on two ways. */
  private fail(error: MediaError | Error) {
    if (this.failed) return
    this.failed = true
    this.emit('error', error)
  }

  private emit<K extends keyof AudioEvents>(event: K, payload?: AudioEvents[K]) {
    for (const listener of this.listeners.get(event) ?? []) listener(payload)
  }
}
