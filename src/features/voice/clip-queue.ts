import { getCurrentScope, shallowReadonly, shallowRef, watch } from 'vue'
import { isCalling } from '@/features/call/current-call'
import { takeFocus } from '@/platform/audio-focus'
import { AudioPlayer } from '@/platform/audio-player'
import { describeError } from '@/platform/log'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { useSpeaker } from './speaker'

interface Clip<Message> {
  message: Message
  url: string
  player?: AudioPlayer
}

interface ClipQueueOptions<Message> {
  /** The clips of a message that the user tapped, in order; empty when there are none. */
  urlsOf(message: Message): string[] | Promise<string[]>
  /** Queued clips of a message that is gone are dropped. */
  exists?(message: Message): boolean
  /** Tells the user that a tapped message has no clips or that one failed to play; by default a toast. */
  onFailure?(): void
}

/** Whoever returns after more than this many ms does not expect the voice to go on. */
const maxAbsence = 60_000

/** Plays voice clips one after another and preloads the next one. They wait while the page is covered or hidden. */
export function useClipQueue<Message>({
  urlsOf,
  exists = () => true,
  onFailure = () => showToast(t('chat.audioPlayFailed'), { icon: 'error' }),
}: ClipQueueOptions<Message>) {
  const scope = getCurrentScope()!
  const speaker = useSpeaker(interrupt, pause)
  const playing = shallowRef<Message>()
  let current: Clip<Message> | undefined
  let queue: Clip<Message>[] = []
  /** The message that the user started last: only its failures are reported. */
  let started: Message | undefined
  /** The message of the newest clip. */
  let latest: Message | undefined
  /** The message that was stopped: its later clips stay silent too. */
  let stopped: Message | undefined
  let leftAt = Date.now()

  watch(speaker.isOnScreen, isShown => {
    if (!isShown) return
    if (Date.now() - leftAt > maxAbsence) interrupt()
    else play()
  })
  watch(isCalling, isOn => isOn && interrupt())

  /** Plays a clip that nobody tapped, or drops it, for example during a call. */
  function autoPlay(message: Message, url: string) {
    if (message !== stopped && !isCalling()) enqueue(message, [url])
  }

  /** Plays a message from its beginning, or stops it. */
  async function toggle(message: Message) {
    stopped = playing.value === message ? message : undefined
    stop()
    if (stopped || !takeFocus(speaker)) return
    started = message
    const urls = await urlsOf(message)
    if (started !== message || playing.value === message) return // superseded by another tap
    if (urls.length) enqueue(message, urls)
    else onFailure()
  }

  function enqueue(message: Message, urls: string[]) {
    latest = message
    if (!scope.active || (speaker.isOnScreen() && !takeFocus(speaker))) return
    queue.push(...urls.map(url => ({ message, url })))
    if (current) load(queue[0])
    else playNext()
  }

  const load = (clip: Clip<Message>) => (clip.player ??= new AudioPlayer(clip.url, speaker))

  function playNext() {
    current?.player?.destroy()
    while (queue.length && !exists(queue[0].message)) queue.shift()!.player?.destroy()
    current = queue.shift()
    playing.value = current?.message
    if (!current) return
    load(current).on('ended', playNext).on('error', skip)
    play()
    if (queue.length) load(queue[0])
  }

  function play() {
    if (speaker.isOnScreen()) current?.player!.play()
  }

  function pause() {
    leftAt = Date.now()
    current?.player!.pause()
  }

  function skip(error: unknown) {
    console.warn('[voice] a clip failed to play', describeError(error))
    if (playing.value === started) onFailure()
    started = undefined
    playNext()
  }

  /** Ends a message together with what is still to come of it. */
  function interrupt() {
    stopped = latest
    stop()
  }

  function stop() {
    for (const clip of [current, ...queue]) clip?.player?.destroy()
    current = started = playing.value = undefined
    queue = []
  }

  return { playing: shallowReadonly(playing), autoPlay, toggle, stop }
}
