import { api } from '@/api'
import type { VoiceSlot } from '@/api/modules/voice-studio'
import { askConfirm } from '@/shell/dialogs'
import { useAppEvent } from '@/shell/events'
import { onPageShow, openPage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { usePositiveNumber, useWholeList } from '../shared/loaders'
import { hasAttempts, isMix } from './badges'

/** For the page that fills the slot: it holds a voice, which the new one replaces. */
const replaces = ({ previewUrl }: VoiceSlot) => previewUrl && 1

export type Voices = ReturnType<typeof createVoices>

/** The user's voice slots, and the ways to the pages that fill them. */
export function createVoices() {
  const list = useWholeList(api.soundReproduction.getUserVoice)
  const mixSaveSlotLimit = usePositiveNumber(api.soundReproduction.getMixSaveSlotLimit)
  function load() {
    void list.load()
    void mixSaveSlotLimit.load()
  }
  onPageShow(load)
  useAppEvent('sound:refresh', () => void list.load())

  function requireAttempts(slot: VoiceSlot) {
    if (!hasAttempts(slot)) showToast(t('sound.cloneTimesInsufficient'), { duration: 2000 })
    return hasAttempts(slot)
  }

  async function clone(slot: VoiceSlot) {
    if (!requireAttempts(slot)) return
    const content = `${t('sound.warmTip')}\n${t('sound.cloneConfirmText')}`
    if (await askConfirm({ tone: 'warning', title: t('sound.cloneVoice'), content, maskClosable: true }))
      await openPage('pages/sound/vud/clone', { id: slot.id, replaces: replaces(slot) })
  }

  function design(slot: VoiceSlot) {
    const { id, name, availableCnt } = slot
    const query = { id, name: name ?? '', count: availableCnt ?? 0, replaces: replaces(slot) }
    if (requireAttempts(slot)) void openPage('pages/sound/vud/design', query)
  }

  function addMix() {
    const count = mixSaveSlotLimit.data
    if (count && (list.data ?? []).filter(isMix).length >= count)
      showToast(t('sound.purchasePage.mixSlotsFull', { count }), { duration: 2500 })
    else void openPage('pages/sound/vud/mix')
  }

  return {
    list,
    load,
    clone,
    design,
    addMix,
    editMix: ({ id, name }: VoiceSlot) => openPage('pages/sound/vud/mix', { id, name: name ?? '' }),
    async rename({ id }: VoiceSlot, name: string) {
      await api.soundReproduction.postuserVoiceName({ id, name })
      void list.load()
    },
  }
}
