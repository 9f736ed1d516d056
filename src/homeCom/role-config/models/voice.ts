import { computed, proxyRefs, ref, watch } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import type { AgentConfigRecord } from '@/api/modules/agent'
import { t } from '@/texts'
import { useLoader } from '@/utils/async/loader'
import type { DollStatus } from '../status'
import { idText, toVoiceOptions, type VoiceOption } from './options'
import type { CreateSound } from './sounds'

const followOriginId = '-1'

interface Dependencies {
  status: DollStatus
  /** The id of the chosen voice collection. */
  collectionId(): string
  createSound: CreateSound
}

/** The doll's voice. Its id is kept when the collection changes, until another voice is chosen. */
export function createVoice({ status, collectionId, createSound }: Dependencies) {
  const voiceId = ref<Id>('')

  const voices = useLoader(async (id: string) =>
    id ? toVoiceOptions((await api.model.getModelVoices(id, '', true)).data ?? []) : [],
  )
  watch(collectionId, voices.load)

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
    demo: createSound(() => chosen.value?.demoUrl),
    loading: computed(() => voices.loading),
    /** Repeats a request for the voices that has failed. */
    retry: () => void (voices.failed && voices.load(collectionId())),
    load: (record: AgentConfigRecord) => void (voiceId.value = record.ttsVoiceId ?? ''),
    fields: () => ({ ttsVoiceId: voiceId.value }),
  })
}
