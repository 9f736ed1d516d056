/*
 * Keeps the option list and chosen id for five kinds of model, plus the memory setting.
 * `fetchOptions` should finish before `load`, because a stored memory model can be replaced by a
 * fitting one only when its list is there. Later changes to the memory setting choose a fitting
 * model too.
 */
import { computed, proxyRefs, reactive, ref } from 'vue'
import { api } from '@/api'
import type { AgentConfigRecord } from '@/api/modules/agent'
import type { Member } from '../member'
import { chooseMemory, readMemory, type Memory, type MemoryConf } from './memory'
import { idText, toModelOptions, type ModelOption } from './options'

const requestTypes = { llm: 'LLM', mem: 'Memory', tts: 'TTS', asr: 'ASR', vad: 'VAD' }
type Kind = keyof typeof requestTypes
/**
 * This order is also the order of the models in `chosen`.
 */
const kinds = Object.keys(requestTypes) as Kind[]

/** The five models that drive the doll, and its memory setting. */
export function createModels(member: Member) {
  const options = reactive<Record<Kind, ModelOption[]>>({ llm: [], mem: [], tts: [], asr: [], vad: [] })
  const ids = reactive<Record<Kind, string>>({ llm: '', mem: '', tts: '', asr: '', vad: '' })
  const memoryConf = ref<MemoryConf>(1)

  /** Requests the lists that are still empty. One whose request fails stays empty. */
  const fetchOptions = () =>
    Promise.allSettled(
      kinds.map(async kind => {
        // Lets a repeated call request just the lists that are missing.
        if (options[kind].length) return
        const { data } = await api.model.getModelNames(requestTypes[kind], undefined, true)
        options[kind] = toModelOptions(data)
      }),
    )

  const memoryModels = () => ({ options: options.mem, isLocked: member.isLocked })
  // The one place that writes the setting, always with its model, so the two cannot drift apart.
  function setMemory({ conf, modelId }: Memory) {
    memoryConf.value = conf
    ids.mem = modelId
  }

  function load(record: AgentConfigRecord) {
    // The ids come first, since the next line reads `ids.mem`.
    for (const kind of kinds) ids[kind] = idText(record[`${kind}ModelId`])
    setMemory(readMemory(record.chatHistoryConf, ids.mem, memoryModels()))
  }

  return proxyRefs({
    options,
    ids,
    memoryConf: computed({
      get: () => memoryConf.value,
      // Setting 0 also selects the no-memory model, and going back to 1 or 2 replaces it with one
      // that remembers.
      set: conf => setMemory(chooseMemory(conf, ids.mem, memoryModels())),
    }),
    chosen: computed(() => kinds.map(kind => options[kind].find(({ id }) => id === ids[kind]))),
    fetchOptions,
    load,
    fields: () => ({
      llmModelId: ids.llm,
      memModelId: ids.mem,
      ttsModelId: ids.tts,
      asrModelId: ids.asr,
      vadModelId: ids.vad,
      chatHistoryConf: memoryConf.value,
    }),
  })
}
