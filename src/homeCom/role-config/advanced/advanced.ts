import { computed, proxyRefs, reactive, ref } from 'vue'
import type { AgentConfigRecord, AgentConfigUpdate } from '@/api/modules/agent'
import { isOn } from '@/utils/format/values'

/** `text` is the language's own name; the service takes `language`, its Chinese one. */
export const agentLanguages = [
  { id: 'zh', language: '中文', text: '中文（普通话）' },
  { id: 'yue', language: '粤语', text: '中文（粤语）' },
  { id: 'en', language: '英语', text: 'English' },
  { id: 'ja', language: '日本语', text: '日本語' },
  { id: 'ko', language: '韩语', text: '한국어' },
  { id: 'de', language: '德语', text: 'Deutsch' },
  { id: 'fr', language: '法语', text: 'Français' },
  { id: 'ru', language: '俄语', text: 'Русский' },
]

/** The doll's language and behaviour switches. */
export function createAdvanced() {
  const spoken = ref({ langCode: '', language: '' })
  const switches = reactive({ filterBodyLanguage: false, timeAwareness: false })
  /** Only shows or hides the editors: their content is saved either way. */
  const showsEditors = ref(true)
  const editor = ref<'openings' | 'dialogues' | 'worldbook'>('openings')

  const langCode = computed({
    get() {
      const { langCode, language } = spoken.value
      const byCode = agentLanguages.find(({ id }) => id === langCode)
      return (byCode ?? agentLanguages.find(option => option.language === language))?.id ?? ''
    },
    set(langCode) {
      spoken.value = { langCode, language: agentLanguages.find(({ id }) => id === langCode)!.language }
    },
  })

  return proxyRefs({
    langCode,
    switches,
    showsEditors,
    editor,
    load(record: AgentConfigRecord) {
      spoken.value = { langCode: record.langCode ?? '', language: record.language ?? '' }
      switches.filterBodyLanguage = isOn(record.filterBodyLanguage)
      switches.timeAwareness = isOn(record.timeAwareness)
      showsEditors.value = isOn(record.advancedStatus)
    },
    fields: (): Partial<AgentConfigUpdate> => ({
      ...(spoken.value.langCode && spoken.value),
      ...switches,
      advancedStatus: showsEditors.value ? '1' : '0',
    }),
  })
}
