import { nativePlugin } from './host'

/** Audio routing of the host; a browser routes by itself. */
interface AudioRoute {
  /** Mixes with other apps' audio and ignores the silent switch. */
  activatePlayback(): void
  /** Leaves the audio mode that a call has set. */
  releaseCallMode(): void
}

let isCallActive = () => false

/** The call manager registers its check here: a running call keeps the phone's call mode. */
export const setCallActivity = (ask: () => boolean) => void (isCallActive = ask)

function prepareRoute() {
  const route = nativePlugin<AudioRoute>('audioRoute')
  try {
    route?.activatePlayback()
    if (!isCallActive()) route?.releaseCallMode()
  } catch {} // the default route is used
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

/** Plays one clip from a web URL, a data URL or an object URL. */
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

  /** Restarts at the end instead of emitting "ended". */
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

  /** Stops and releases the player without emitting an event. */
  destroy() {
    this.listeners.clear()
    this.audio?.pause()
    this.audio?.removeAttribute('src')
    this.audio?.load()
    this.audio = undefined
  }

  /** Reports a failure once, although the browser signals it twice. */
  private fail(error: MediaError | Error) {
    if (this.failed) return
    this.failed = true
    this.emit('error', error)
  }

  private emit<K extends keyof AudioEvents>(event: K, payload?: AudioEvents[K]) {
    for (const listener of this.listeners.get(event) ?? []) listener(payload)
  }
}
