import { computed, proxyRefs, type Ref } from 'vue'
import type { Sound } from '@/platform/recorder'
import { useLoader } from '@/utils/async/loader'
import { useHoldToTalk, type HoldToTalkOptions } from './hold-to-talk'

interface DictationOptions extends Pick<HoldToTalkOptions, 'texts'> {
  transcribe: (sound: Blob) => Promise<string | undefined>
  onError: (error: unknown) => void
}

/** Records up to a minute of speech and appends its words to `draft` as a new line. */
export function useDictation(draft: Ref<string>, { transcribe, texts, onError }: DictationOptions) {
  const transcription = useLoader(async (sound: Sound) => transcribe(await sound()), {
    onData(text) {
      if (text) draft.value = [draft.value.trim(), text].filter(Boolean).join('\n')
    },
    onError,
  })
  const talk = useHoldToTalk({ minMs: 1000, maxMs: 60_000, texts, onRecorded: transcription.load })

  return proxyRefs({
    talk,
    transcribing: computed(() => transcription.loading),
    cancel() {
      talk.cancel()
      transcription.cancel()
    },
  })
}
