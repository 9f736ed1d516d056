import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { AgentConfigRecord, AgentConfigUpdate } from '@/api/modules/agent'
import { ApiError, failureText } from '@/api/http'
import { emitAppEvent } from '@/shell/events'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useLoader } from '@/utils/async/loader'
import type { Section } from './section'
import type { DollStatus } from './status'

/** Returns true to let the save go on. A text stops it and is shown; false stops it silently. */
export type SaveCheck = () => boolean | string | Promise<boolean>

interface Dependencies {
  agentId: string
  status: DollStatus
  sections: Section[]
  /** Run in this order before a save. */
  checks: SaveCheck[]
  /** Loads what the sections need to read the record. */
  beforeLoad(): Promise<unknown>
}

/** Loads the doll's record into the sections and saves what they hold. */
export function createRecord({ agentId, status, sections, checks, beforeLoad }: Dependencies) {
  /** Until then the sections hold defaults, which must never be saved over the doll. */
  const isLoaded = ref(false)
  const saving = ref(false)
  let isSaveRunning = false
  /** The sections' fields as JSON, as they were last loaded or saved. */
  let stored = ''

  const fields = (): Partial<AgentConfigUpdate> =>
    Object.assign({}, ...sections.map(section => section.fields()))

  async function fetchRecord() {
    const { data } = await api.agent.getDeviceConfig(agentId)
    if (!data) throw new Error('The response has no record')
    return data
  }

  function loadSections(record: AgentConfigRecord) {
    for (const section of sections) section.load(record)
    stored = JSON.stringify(fields())
  }

  const firstLoad = useLoader(() => beforeLoad().then(fetchRecord), {
    onData(record) {
      status.load(record)
      loadSections(record)
      isLoaded.value = true
    },
  })

  /** Keeps edits that are unsaved, or that were saved only after the request had been sent. */
  const reload = useLoader(async () => ({ storedBefore: stored, record: await fetchRecord() }), {
    onData({ storedBefore, record }) {
      status.load(record)
      if (JSON.stringify(fields()) === storedBefore) loadSections(record)
    },
  })

  async function passesChecks() {
    for (const check of checks) {
      const result = await check()
      if (typeof result === 'string') showToast(result)
      if (result !== true) return false
    }
    return true
  }

  async function prepareSections() {
    try {
      for (const section of sections) await section.prepareSave?.()
      return true
    } catch (error) {
      const fallback = error instanceof ApiError ? 'roleConfig.configSaveFailed' : 'roleConfig.uploadFailed'
      showFailure(error, t(fallback))
      return false
    }
  }

  async function send() {
    const body = fields()
    const sent = JSON.stringify(body)
    saving.value = true
    try {
      await api.agent.updateAgentConfig(agentId, body)
    } catch (error) {
      return showFailure(error, t('roleConfig.configSaveFailed'))
    } finally {
      saving.value = false
    }
    stored = sent
    for (const section of sections) section.onSaved?.(body)
    showToast(t('roleConfig.configSavedTitle'), {
      subtitle: t('roleConfig.configSavedDesc'),
      icon: 'success',
    })
    emitAppEvent('agent:refresh')
    if (status.isPublishAuditPending) void reload.load()
  }

  async function save() {
    if (!isLoaded.value || isSaveRunning) return
    isSaveRunning = true
    try {
      if ((await passesChecks()) && (await withLoading(t('common.loading'), prepareSections()))) await send()
    } finally {
      isSaveRunning = false
    }
  }

  return proxyRefs({
    isLoaded,
    loadFailure: computed(() =>
      firstLoad.failed ? failureText(firstLoad.error, t('roleConfig.loadFailed')) : '',
    ),
    saving,
    load: firstLoad.load,
    reload: reload.load,
    save,
  })
}
