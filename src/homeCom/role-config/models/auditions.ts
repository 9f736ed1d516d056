/*
 * Manages three slots that each hold a clip key, and the play address for each key. Loading a
 * record or choosing a clip sets the keys and requests missing addresses; each slot's sound looks
 * up its address through the key it holds at that moment.
 */
import { computed, proxyRefs, reactive, ref, watch } from 'vue'
import { api } from '@/api'
import type { AgentConfigRecord } from '@/api/modules/agent'
import { withLoading } from '@/shell/loading'
import { useSound } from '@/features/voice/sound'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useLoader } from '@/utils/async/loader'
import type { DollStatus } from '../status'
import { idText, type Option } from './options'

const slots = [0, 1, 2]

/** The clip key of each slot; empty for an unused one. */
export function readAudioIds({ audioIds, auditions }: AgentConfigRecord): string[] {
  // Blanks in a string are dropped, so later keys move up. In an array they hold their slot:
  // [null, 7] gives '', '7', ''.
  const stored =
    typeof audioIds === 'string'
      ? audioIds
          .split(',')
          .map(key => key.trim())
          .filter(Boolean)
      : (audioIds ?? []).map(key => String(key || ''))
  const keys = stored.length ? stored : (auditions ?? []).map(({ key }) => idText(key)).filter(Boolean)
  return slots.map(slot => keys[slot] ?? '')
}

/** The three clips that a shared doll's public page offers. */
export function createAuditions(agentId: string, status: DollStatus) {
  const keys = ref(readAudioIds({}))
  /** Play URLs by clip key; empty while one is being requested. */
  const urls = reactive(new Map<string, string>())
  const clips = useLoader(async () => (await api.agent.getAgentAudioList(agentId)).data)
  // The list of clips is requested when `isShared` turns true, not at creation.
  watch(
    () => status.isShared,
    isShared => isShared && clips.load(),
  )

  async function fetchUrl(key: string) {
    // The empty entry set below also counts, so two slots with one key cause a single request.
    if (!key || urls.has(key)) return
    urls.set(key, '')
    try {
      const { data: token } = await withLoading(t('common.loading'), api.agent.getAudioId(key))
      urls.set(key, api.agent.playUrl(token)) // throws for an empty token
    } catch (error) {
      // Removing the entry lets a later choice of this clip request it again.
      urls.delete(key)
      showFailure(error, t('roleConfig.auditionFailed'))
    }
  }

  return proxyRefs({
    keys,
    options: computed<Option[]>(() =>
      (clips.data ?? []).map(({ key, name }) => ({ id: idText(key), text: name ?? '' })),
    ),
    sounds: slots.map(slot => useSound(() => urls.get(keys.value[slot]))),
    // Does nothing unless the last request for the list failed.
    retry: () => void (clips.failed && clips.load()),
    choose(slot: number, key: string) {
      keys.value[slot] = key
      void fetchUrl(key)
    },
    load(record: AgentConfigRecord) {
      keys.value = readAudioIds(record)
      for (const key of keys.value) void fetchUrl(key)
    },
    fields: () => ({ audioIds: [...keys.value] }),
  })
}
