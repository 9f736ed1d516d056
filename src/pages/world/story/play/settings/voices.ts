import { computed, proxyRefs, ref, watch } from 'vue'
import type { StoryVoiceOption } from '@/api/modules/story-reader'
import { useClipQueue } from '@/features/voice/clip-queue'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { exclusive } from '@/utils/async/exclusive'
import { isOn, readList } from '@/utils/format/values'
import type { Drawer } from './drawer'

/** The voice that reads aloud. Anybody may look at the choice; only members may hear and change it. */
export function createVoices(drawer: Drawer) {
  const list = computed(() => readList(drawer.info.voices))
  const isMember = computed(() => isOn(drawer.info.member))
  const savedId = computed(() => drawer.info.pref?.ttsVoiceId || '')
  const currentName = computed(
    () => list.value.find(({ id }) => id === savedId.value)?.name || t('story.drawerVoiceOwn'),
  )
  const pickedId = ref('')
  /** Percent. */
  const speed = ref(100)
  const saving = ref(false)

  const demo = useClipQueue<StoryVoiceOption>({
    urlsOf: voice => [voice.demoUrl!],
    onFailure: () => showToast(t('story.voicePreviewFail'), { icon: 'error' }),
  })

  watch([() => drawer.layer, () => drawer.info], ([layer]) => {
    if (layer !== 'voices') return demo.stop()
    pickedId.value = savedId.value
    speed.value = drawer.info.pref?.readSpeed || 100
  })

  const refuse = () => showToast(t('story.voiceMemberOnly'))

  function pick(voice: StoryVoiceOption) {
    if (voice.locked) refuse()
    else pickedId.value = voice.id ?? ''
  }

  function setSpeed(percent: number) {
    if (isMember.value) speed.value = percent
    else refuse()
  }

  function preview(voice: StoryVoiceOption) {
    if (voice.locked || !isMember.value) return refuse()
    return voice.demoUrl ? demo.toggle(voice) : showToast(t('story.voiceNoPreview'))
  }

  const apply = exclusive(saving, async () => {
    if (!isMember.value) return refuse()
    if (!(await drawer.savePref({ ttsVoiceId: pickedId.value, readSpeed: speed.value }))) return
    if (drawer.layer === 'voices') drawer.layer = undefined
    showToast(t('story.voiceSaved'), { icon: 'success' })
  })

  return proxyRefs({
    list,
    isMember,
    currentName,
    pickedId,
    speed,
    saving,
    previewing: demo.playing,
    pick,
    setSpeed,
    preview,
    apply,
  })
}
