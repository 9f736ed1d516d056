import { clamp, useDocumentVisibility } from '@vueuse/core'
import { computed, getCurrentScope, onScopeDispose, proxyRefs, ref, shallowRef, watch } from 'vue'
import { api } from '@/api'
import { isVoiceActive } from '@/platform/audio-focus'
import { AudioPlayer } from '@/platform/audio-player'
import { pickFiles } from '@/platform/files'
import { readStorage, writeStorage } from '@/platform/storage'
import { withLoading } from '@/shell/loading'
import { useOnScreen } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { isCalling } from '@/features/call/current-call'
import { useTimer } from '@/utils/async/timer'

interface BackgroundMusicRecord {
  objectPath: string
  name: string
  /** % */
  volume: number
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
  const player = shallowRef<AudioPlayer>()
  const isPlaying = ref(false)
  /** s */
  const time = ref(0)
  /** Upload progress from 0 to 1; undefined while there is no upload. */
  const uploaded = ref<number>()
  const scope = getCurrentScope()!

  function setSource(url: string) {
    player.value?.destroy()
    isPlaying.value = false
    time.value = 0
    const next = new AudioPlayer(url, 'music')
      .on('play', () => (isPlaying.value = true))
      .on('pause', () => (isPlaying.value = false))
      .on('timeUpdate', ({ currentTime, duration }) => (time.value = duration || currentTime))
      .on('error', () => (isPlaying.value = record.value.enabled = false)) // not stored, so the next visit tries again
    next.setLoop(true)
    next.setVolume(record.value.volume / 100)
    player.value = next
  }
  onScopeDispose(() => player.value?.destroy())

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
  watch(
    [
      player,
      () => record.value.enabled && visibility.value === 'visible' && !isPausedForVoice.value,
      isOnScreen,
    ],
    ([player, isDue, isOnScreen]) => {
      if (!isDue) player?.pause()
      else if (isOnScreen) player?.play() // under another page, music goes on but does not start
    },
  )

  async function load() {
    const { objectPath } = record.value
    if (!objectPath) return
    try {
      const { data } = await api.agent.getBackgroundMusicUrl(agentId, objectPath)
      if (scope.active && data) setSource(data)
    } catch {
      change({ enabled: false })
    }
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
    uploaded.value = 0
    try {
      const upload = api.agent.uploadBackgroundMusic(agentId, file, part => (uploaded.value = part))
      const { data } = await withLoading(t('roleConfig.uploading'), upload)
      if (!data?.objectPath) throw new Error('the response has no object path')
      change({ objectPath: data.objectPath, name: data.name || file.name, enabled: true })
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
        player.value?.setVolume(volume / 100)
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
