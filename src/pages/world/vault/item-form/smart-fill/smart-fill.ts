import { computed, proxyRefs, reactive, ref, watch } from 'vue'
import { api } from '@/api'
import type { SmartFillModule } from '@/api/modules/vault'
import { useDictation } from '@/features/voice/dictation'
import { timeZoneName } from '@/platform/time-zone'
import { askConfirm } from '@/shell/dialogs'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useLoader } from '@/utils/async/loader'
import {
  chosenValues,
  cleanAmounts,
  fieldLabel,
  previewRows,
  type MakeupMode,
  type SmartFillApplyPayload,
} from './proposal'

export const descriptionMax = 2000

export function useSmartFill(
  valuesOf: (module: SmartFillModule) => object[],
  onApply: (payload: SmartFillApplyPayload) => void,
) {
  const open = ref(false)
  const module = ref<SmartFillModule>('buy')
  const stage = ref<'input' | 'preview'>('input')
  const description = ref('')
  const makeupMode = ref<MakeupMode>('append')
  /** Outlasts a second parse in the same opening. */
  const switchedOff = reactive(new Set<string>())

  const parser = useLoader(
    async (text: string) => {
      const timeZone = timeZoneName() || 'Asia/Shanghai'
      return (await api.vault.parseForm({ module: module.value, text, timeZone })).data
    },
    {
      onData: () => (stage.value = 'preview'),
      onError: error => showFailure(error, t('vault.smartFill.parseFailed')),
    },
  )
  const dictation = useDictation(description, {
    // A recording can still be encoding when the sheet closes.
    transcribe: async sound => (open.value ? api.vault.transcribeFormAudio(sound) : ''),
    texts: {
      tooShort: 'vault.smartFill.tooShort',
      noMicrophone: 'vault.smartFill.micPermission',
    },
    onError: () => showToast(t('vault.smartFill.voiceFailed'), { icon: 'error' }),
  })

  watch(open, () => {
    dictation.cancel()
    parser.cancel()
  })

  function show(next: SmartFillModule) {
    module.value = next
    stage.value = 'input'
    description.value = ''
    makeupMode.value = 'append'
    switchedOff.clear()
    open.value = true
  }

  const proposed = computed(() => [parser.data?.values ?? []].flat().map(cleanAmounts))
  const isAppending = computed(() => module.value === 'makeup' && makeupMode.value === 'append')
  const rows = computed(() =>
    previewRows(module.value, proposed.value, isAppending.value ? [] : valuesOf(module.value)).map(row => ({
      ...row,
      chosen: !switchedOff.has(row.key),
    })),
  )
  const issues = computed(() =>
    (parser.data?.issues ?? []).map(({ code, field }) =>
      t(`vault.smartFill.issue.${code}`, { field: fieldLabel(field ?? '') }),
    ),
  )

  async function apply() {
    if (makeupMode.value === 'replace' && valuesOf('makeup').length) {
      const title = t('vault.smartFill.replaceTitle')
      const content = t('vault.smartFill.replaceConfirm')
      if (!(await askConfirm({ title, content, tone: 'warning' }))) return
    }
    if (!open.value) return
    open.value = false
    onApply({
      module: module.value,
      values: chosenValues(proposed.value, switchedOff),
      makeupMode: makeupMode.value,
    })
  }

  return proxyRefs({
    open,
    module,
    stage,
    description,
    makeupMode,
    rows,
    issues,
    dictation,
    show,
    apply,
    parsing: computed(() => parser.loading),
    chosenCount: computed(() => rows.value.filter(({ chosen }) => chosen).length),
    parse: () => parser.load(description.value.trim()),
    toggle: (key: string) => switchedOff.delete(key) || switchedOff.add(key),
  })
}
