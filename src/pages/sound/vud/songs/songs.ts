/*
 * Keeps the user's songs and carries out the changes to them. Each successful load of the list
 * also reloads the number of fusions left, so a change only has to reload the list. Adding,
 * deleting and fusing go through `report`, which shows the outcome and starts that reload, while
 * renaming leaves its failures to the caller.
 */
import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { DollSong, SongDraft } from '@/api/modules/voice-studio'
import { askConfirm } from '@/shell/dialogs'
import { withLoading } from '@/shell/loading'
import { onPageShow } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { succeeds } from '@/utils/app/failure'
import { requireLogin } from '@/api/login'
import { fetchPubConfig } from '@/utils/app/session'
import { useLoader } from '@/utils/async/loader'
import { createOnce, ensureDeleted, ensureDone } from '@/utils/async/write'
import { isOn } from '@/utils/format/values'
import { songBadge } from '../hub/badges'
import { useWholeList } from '../shared/loaders'

export const maxSongs = 20

export type Songs = ReturnType<typeof createSongs>

export function createSongs() {
  const calls = api.soundReproduction
  const fusionsLeft = useLoader(async () => (await calls.fusionRemainCount()).data)
  const list = useWholeList(calls.getUserVoiceSong, () => void fusionsLeft.load())
  onPageShow(() => void Promise.all([list.load(), fetchPubConfig()]))

  const count = computed(() => list.data?.length ?? 0)
  // A configuration without `dollSongEnabled` counts as enabled.
  const isEnabled = computed(() => isOn(userStore.state.pubConfig.dollSongEnabled ?? true))
  const isAdding = ref(false)

  /** Reports how a change ended, with the texts of these keys. True if it was made. */
  async function report(request: Promise<unknown>, done: string, failed: string) {
    if (!(await succeeds(request, t(failed)))) return false
    showToast(t(done), { icon: 'success' })
    // Not awaited, so the caller learns of the success without waiting for the reload.
    void list.load()
    return true
  }
  const blocking = (request: Promise<unknown>) => withLoading(t('common.pleaseWait'), request)

  const fetchAll = async () => (await calls.getUserVoiceSong({ page: 1, limit: 1000 })).data.list
  const addSong = createOnce({ send: calls.postUserVoiceSong, list: fetchAll })

  /** A second run would use up another one of the day's. */
  async function fuseOnce({ id }: DollSong) {
    // Fused means that the song is listed and its badge no longer permits a fusion. A song missing
    // from the list counts as not fused.
    const isFused = async () => (await fetchAll()).some(song => song.id === id && !songBadge(song).canFuse)
    // The list on screen may be older than a fusion that has already begun, so a fresh one is
    // checked before anything is sent. If the song turns out fused, this resolves without a
    // request and `fuse` reports success. Otherwise `ensureDone` gets the same test along with the
    // request.
    if (!(await isFused())) await ensureDone(calls.songFusion(id), isFused)
  }

  async function fuse(song: DollSong) {
    if (!isEnabled.value) return showToast(t('sound.songFusionUnavailable'))
    const content = `${t('sound.warmTip')}\n${t('sound.MixConfirmText')}`
    if (await askConfirm({ tone: 'warning', title: t('sound.voiceFusion'), content, maskClosable: true }))
      await report(blocking(fuseOnce(song)), 'sound.fusing', 'sound.fusionFailed')
  }

  async function remove({ id }: DollSong) {
    if (await askConfirm({ tone: 'danger', title: t('sound.deleteSongConfirm'), maskClosable: true }))
      await report(
        blocking(ensureDeleted(() => calls.deleteUserVoiceSong(id))),
        'sound.deleteSongSuccess',
        'sound.deleteSongFailed',
      )
  }

  return proxyRefs({
    list,
    count,
    isEnabled,
    isAdding,
    fusionsLeft: computed(() => fusionsLeft.data ?? 0),
    fuse,
    remove,
    async startAdding() {
      if (!(await requireLogin())) return
      // With 19 songs the form still opens, with 20 it does not.
      if (count.value >= maxSongs) showToast(t('sound.songLimitReached'))
      else isAdding.value = true
    },
    add: (song: SongDraft) => report(blocking(addSong(song)), 'sound.addSongSuccess', 'sound.addSongFailed'),
    async rename({ id }: DollSong, songName: string) {
      // A rejection passes to the caller and skips the reload, as this change does not go through
      // `report`.
      await calls.postuserSongName({ id, songName })
      void list.load()
    },
  })
}
