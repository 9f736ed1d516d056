import { clamp, useDocumentVisibility, useEventListener } from '@vueuse/core'
import { computed, getCurrentScope, onScopeDispose, proxyRefs, ref, watch } from 'vue'
import { api } from '@/api'
import { isVoiceActive } from '@/platform/audio-focus'
import { AudioPlayer, readDuration } from '@/platform/audio-player'
import { pickFiles } from '@/platform/files'
import { readStorage, writeStorage } from '@/platform/storage'
import { withLoading } from '@/shell/loading'
import { useOnScreen } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { isCalling } from '@/features/call/current-call'
import { useLoader } from '@/utils/async/loader'
import { useTimer } from '@/utils/async/timer'
import { useLocalFiles } from '@/utils/media/local-files'

interface BackgroundMusicRecord {
  objectPath: string
  name: string
  /** % */
  volume: number
  /** What the user wants; the player may be unable to play. */
  enabled: boolean
}

const maxBytes = 30 * 1024 * 1024
/** The music stays paused for this many ms after a voice, which bridges the gap between sentences. */
const resumeDelay = 900

export type BackgroundMusic = ReturnType<typeof createBackgroundMusic>

/** Loops the user's uploaded music, and pauses it for voices, recordings and calls. */
export function createBackgroundMusic(agentId: string) {
  const key = `chatBackgroundMusic:${userStore.storageId('current')}:${agentId}`
  const record = ref(readRecord(key))
  /** Undefined before the first request for the track's URL, and after a failure. */
  let player: AudioPlayer | undefined
  const isPlaying = ref(false)
  /** s */
  const time = ref(0)
  /** Upload progress from 0 to 1; undefined while there is no upload. */
  const uploaded = ref<number>()
  const scope = getCurrentScope()!
  const urlOf = useLocalFiles()

  function setSource(url: string) {
    release()
    time.value = 0
    player = new AudioPlayer(url, 'music')
      .on('play', () => (isPlaying.value = true))
      .on('pause', () => (isPlaying.value = false))
      .on('timeUpdate', ({ currentTime, duration }) => (time.value = duration || currentTime))
      .on('error', error => {
        if (error instanceof Error && error.name === 'NotAllowedError') needsTap.value = true
        else release()
      })
    player.setLoop(true)
    player.setVolume(record.value.volume / 100)
    update()
  }

  function release() {
    player?.destroy()
    player = undefined
    isPlaying.value = false
  }
  onScopeDispose(release)

  // ---- playing and pausing ----

  const visibility = useDocumentVisibility()
  const isOnScreen = useOnScreen()
  const isPausedForVoice = ref(false)
  const resumeTimer = useTimer()
  watch(
    () => isCalling() || isVoiceActive(),
    speaks => {
      resumeTimer.cancel()
      if (speaks) isPausedForVoice.value = true
      else resumeTimer.start(resumeDelay, () => (isPausedForVoice.value = false))
    },
    { immediate: true }, // a call may already be running
  )
  /** The browser starts sound only on a tap. */
  const needsTap = ref(false)
  useEventListener('click', () => (needsTap.value = false), { capture: true })
  const isDue = () =>
    record.value.enabled && visibility.value === 'visible' && !isPausedForVoice.value && !needsTap.value

  function update() {
    if (!isDue()) return player?.pause()
    if (!isOnScreen()) return // under another page, music goes on but does not start
    if (player) player.play()
    else load()
  }
  watch([isDue, isOnScreen], update)

  const source = useLoader(() => api.agent.getBackgroundMusicUrl(agentId, record.value.objectPath), {
    onData: ({ data }) => data && setSource(data),
  })
  function load() {
    if (record.value.objectPath && !source.loading) void source.load()
  }

  function change(fields: Partial<BackgroundMusicRecord>) {
    Object.assign(record.value, fields)
    writeStorage(key, record.value)
  }

  function toggleBackgroundMusic() {
    if (!record.value.objectPath) return void chooseAndUploadBackgroundMusic()
    change({ enabled: !record.value.enabled })
  }

  async function chooseAndUploadBackgroundMusic() {
    if (uploaded.value !== undefined) return
    const [file] = await pickFiles({ accept: 'audio/*,.mp3,.m4a,.aac,.wav' })
    if (!file) return
    if (!/\.(mp3|m4a|aac|wav)$/i.test(file.name)) return showToast(t('chat.musicWrongType'))
    if (file.size > maxBytes) return showToast(t('chat.musicTooBig'))
    const seconds = await readDuration(urlOf(file)).catch(() => 0)
    if (!seconds) return showToast(t('chat.audioInvalid'), { icon: 'error' })
    uploaded.value = 0
    try {
      const upload = api.agent.uploadBackgroundMusic(agentId, file, part => (uploaded.value = part))
      const { data } = await withLoading(t('roleConfig.uploading'), upload)
      if (!data?.objectPath) throw new Error('the response has no object path')
      change({ objectPath: data.objectPath, name: data.name || file.name, enabled: true })
      source.cancel()
      if (scope.active) setSource(data.url)
    } catch (error) {
      showFailure(error, t('chat.musicFailed'))
    }
    uploaded.value = undefined
  }

  return proxyRefs({
    record,
    isPlaying,
    time,
    uploaded,
    load,
    toggleBackgroundMusic,
    chooseAndUploadBackgroundMusic,
    volume: computed<number>({
      get: () => record.value.volume,
      set(volume) {
        change({ volume })
        player?.setVolume(volume / 100)
      },
    }),
  })
}

function readRecord(key: string): BackgroundMusicRecord {
  const { objectPath, name, volume, enabled } = Object(readStorage(key))
  const percent = Number(volume ?? NaN)
  return {
    objectPath: objectPath || '',
    name: name || t('chat.musicName'),
    volume: Number.isFinite(percent) ? clamp(percent, 0, 100) : 62,
    enabled: enabled === true,
  }
}
