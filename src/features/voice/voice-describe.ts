import { proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { Envelope } from '@/api/errors'
import type { GeneratedText } from '@/api/modules/agent'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useLoader } from '@/utils/async/loader'
import { useDictation } from './dictation'

export type DescribeRequest = (description: string) => Promise<Envelope<GeneratedText | null>>

/** The state of `VoiceDescribe`: a typed or spoken description, and the text that the service writes from it. */
export function useVoiceDescribe(request: DescribeRequest) {
  const stage = ref<'input' | 'result'>('input')
  const draft = ref('')
  const result = ref('')

  async function describe() {
    const { data } = await request(draft.value.trim())
    if (!data) throw new Error('The response has no text')
    return data.prompt || data.description || ''
  }
  const generation = useLoader(describe, {
    onData(text) {
      result.value = text
      stage.value = 'result'
    },
    onError: error => showFailure(error, t('voiceDescribe.generateFailed')),
  })

  const dictation = useDictation(draft, {
    transcribe: sound => api.soundReproduction.transcribeDesignAudio(sound),
    texts: {
      tooShort: 'voiceDescribe.recordingTooShort',
      noMicrophone: 'voiceDescribe.microphonePermission',
    },
    onError: error => showFailure(error, t('voiceDescribe.transcriptionFailed')),
  })

  function cancel() {
    dictation.cancel()
    generation.cancel()
  }

  function reset() {
    cancel()
    stage.value = 'input'
    draft.value = result.value = ''
  }

  return proxyRefs({ stage, draft, result, generation, dictation, cancel, reset })
}
