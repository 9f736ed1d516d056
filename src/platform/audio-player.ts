import { takeFocus, voiceEnded, voiceStarted, type Speaker } from './audio-focus'
import { returnAudioElement, takeAudioElement } from './audio-elements'
import { nativePlugin } from './host'

/** The phone's audio session; a browser has none. */
interface AudioRoute {
  /** Mixes with other apps and ignores the silent switch. */
  activatePlayback(): void
  /** Resets the speaker from a call's mode. */
  releaseCallMode(): void
}

let isCallActive = () => false

/** Lets the call manager keep the phone's call mode while a call is active. */
export const setCallActivity = (ask: () => boolean) => void (isCallActive = ask)

function prepareRoute() {
  const route = nativePlugin<AudioRoute>('audioRoute')
  try {
    route?.activatePlayback()
    if (!isCallActive()) route?.releaseCallMode()
  } catch {} // playback still works on the current route
}

interface AudioEvents {
  play: void
  pause: void
  ended: void
  error: MediaError | Error
  /** Seconds. */
  timeUpdate: { currentTime: number; duration: number }
}

let probe: HTMLAudioElement | undefined
/** iOS ignores `volume`; newer versions accept the value and reset it in a later task. */
async function isVolumeIgnored(): Promise<boolean> {
  probe ??= Object.assign(new Audio(), { volume: 0.5 })
  await new Promise(resolve => setTimeout(resolve))
  return probe.volume !== 0.5
}

/** Plays one sound: an HTTP, data or object URL. */
export class AudioPlayer {
  private audio?: HTMLAudioElement
  private readonly listeners = new Map<keyof AudioEvents, ((payload: never) => void)[]>()
  private failed = false
  private volume?: number
  private gain?: GainNode

  constructor(
    readonly src: string,
    private readonly owner: Speaker | 'music',
  ) {
    const audio = (this.audio = takeAudioElement())
    audio.src = src
    audio.onplay = () => this.emit('play')
    audio.onpause = () => {
      if (audio.paused) voiceEnded(this) // the event may come after the next play()
      this.emit('pause')
    }
    audio.onended = () => this.emit('ended')
    audio.onerror = () => this.fail(audio.error!)
    audio.ontimeupdate = audio.ondurationchange = () =>
      this.emit('timeUpdate', { currentTime: audio.currentTime, duration: this.getDuration() })
  }

  on<K extends keyof AudioEvents>(event: K, listener: (payload: AudioEvents[K]) => void): this {
    this.listeners.set(event, [...(this.listeners.get(event) ?? []), listener])
    return this
  }

  /** Does nothing but stop the owner when nothing may start now. */
  play() {
    if (this.owner !== 'music') {
      if (!takeFocus(this.owner)) return
      voiceStarted(this)
    }
    prepareRoute()
    this.failed = false
    if (this.gain) this.resumeContext()
    this.audio?.play().catch((error: Error) => {
      if (error.name !== 'AbortError') this.fail(error) // interrupted by pause() or a new source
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
    if (this.volume === undefined) void this.addGainIfNeeded()
    this.volume = volume
    if (this.gain) this.gain.gain.value = volume
    else if (this.audio) this.audio.volume = volume
  }

  /** A looping sound never emits "ended". */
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

  /** Releases the player without emitting any event. */
  destroy() {
    const { audio } = this
    if (!audio) return
    this.audio = undefined
    voiceEnded(this)
    this.listeners.clear()
    audio.pause()
    audio.removeAttribute('src')
    audio.load()
    // An element stays bound to its audio context, so it cannot be reused.
    if (this.gain) void (this.gain.context as AudioContext).close()
    else returnAudioElement(Object.assign(audio, { loop: false, volume: 1 }))
  }

  /** Web Audio mutes a source that was not loaded with CORS: without CORS the sound plays at full volume instead. */
  private async addGainIfNeeded() {
    if (!(await isVolumeIgnored()) || !(await allowsCors(this.src)) || !this.audio) return
    const { audio } = this
    const wasPlaying = !audio.paused
    const context = new AudioContext()
    this.gain = new GainNode(context, { gain: this.volume })
    context.createMediaElementSource(audio).connect(this.gain).connect(context.destination)
    Object.assign(audio, { volume: 1, crossOrigin: 'anonymous', src: this.src })
    if (wasPlaying) this.play()
  }

  /** A context that was created outside a tap may stay suspended until the next one. */
  private resumeContext() {
    const resume = () => void (this.gain!.context as AudioContext).resume().catch(() => {})
    resume()
    addEventListener('touchend', resume, { once: true, capture: true })
  }

  /** The browser reports a failure twice: as an event and as a rejection of play(). */
  private fail(error: MediaError | Error) {
    if (this.failed) return
    this.failed = true
    voiceEnded(this)
    this.emit('error', error)
  }

  private emit<K extends keyof AudioEvents>(event: K, payload?: AudioEvents[K]) {
    for (const listener of this.listeners.get(event) ?? []) listener(payload as never)
  }
}

/** The length in seconds of an audio or video file. Rejects if the file cannot be read as one. */
export function readDuration(url: string): Promise<number> {
  const audio = Object.assign(new Audio(), { preload: 'metadata', src: url })
  return new Promise<number>((resolve, reject) => {
    audio.onloadedmetadata = () => resolve(audio.duration)
    audio.onerror = () => reject(new Error('unreadable media file'))
    audio.load()
  }).finally(() => {
    audio.removeAttribute('src')
    audio.load()
  })
}

async function allowsCors(url: string): Promise<boolean> {
  try {
    const response = await fetch(url, { cache: 'no-store' })
    void response.body?.cancel()
    return response.ok
  } catch {
    return false
  }
}
