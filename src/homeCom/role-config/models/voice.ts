import { computed, proxyRefs, ref, watch } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import type { AgentConfigRecord } from '@/api/modules/agent'
import { useSound } from '@/features/voice/sound'
import { onPageShow } from '@/shell/pages'
import { t } from '@/texts'
import { useLoader } from '@/utils/async/loader'
import type { DollStatus } from '../status'
import { idText, toVoiceOptions, type VoiceOption } from './options'

const followOriginId = '-1'

interface Dependencies {
  status: DollStatus
  /** The id of the chosen voice collection. */
  collectionId(): string
}

/** The doll's voice. Its id is kept when the collection changes, until another voice is chosen. */
export function createVoice({ status, collectionId }: Dependencies) {
  const voiceId = ref<Id>('')

  const voices = useLoader(async (id: string) =>
    id ? toVoiceOptions((await api.model.getModelVoices(id, '', true)).data) : [],
  )
  watch(collectionId, voices.load)
  onPageShow(() => voices.data && voices.load(collectionId())) // the user may have made a voice meanwhile

  const options = computed<VoiceOption[]>(() => [
    ...(status.isCarrier ? [{ id: followOriginId, text: t('roleConfig.voiceFollowOrigin') }] : []),
    ...(voices.data ?? []),
  ])
  const chosen = computed(() =>
    options.value.find(({ id }) => id === (idText(voiceId.value) || followOriginId)),
  )

  return proxyRefs({
    voiceId,
    options,
    chosen,
    demo: useSound(() => chosen.value?.demoUrl),
    loading: computed(() => voices.loading),
    /** Repeats a request for the voices that has failed. */
    retry: () => void (voices.failed && voices.load(collectionId())),
    load: (record: AgentConfigRecord) => void (voiceId.value = record.ttsVoiceId ?? ''),
    fields: () => ({ ttsVoiceId: voiceId.value }),
  })
}
