import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { AgentConfigRecord, AgentConfigUpdate } from '@/api/modules/agent'
import { ApiError, failureText } from '@/api/errors'
import { emitAppEvent } from '@/shell/events'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { isSameStored } from '@/utils/app/edits'
import { showFailure } from '@/utils/app/failure'
import { useUnsavedWork } from '@/utils/app/unsaved-work'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import type { LoadedRecord, Section } from './section'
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
  /** What the sections were last loaded from, or have saved. */
  let loaded: LoadedRecord = {}

  const fields = (): Partial<AgentConfigUpdate> =>
    Object.assign({}, ...sections.map(section => section.fields()))

  async function fetchRecord(): Promise<AgentConfigRecord> {
    const { data } = await api.agent.getDeviceConfig(agentId)
    if (!data) throw new Error('The response has no record')
    // A doll that has no memory model yet starts with text memory.
    return data.memModelId ? data : { ...data, chatHistoryConf: 1 }
  }

  /** What the service has of the sections after a save. */
  const savedPart = (): Partial<AgentConfigRecord> =>
    Object.assign(fields(), ...sections.map(section => section.unsent?.()))

  const work = useUnsavedWork({
    read: (): Partial<LoadedRecord> => ({
      ...savedPart(),
      typed: Object.assign({}, ...sections.map(section => section.typed?.())),
    }),
    readSaved: () => ({ ...savedPart(), typed: {} }),
    restore(edited) {
      loaded = { ...loaded, ...edited }
      for (const section of sections) section.load(loaded)
    },
    latest: { fetch: fetchRecord, show },
  })

  function loadSections(record: AgentConfigRecord) {
    loaded = record
    for (const section of sections) section.load(record)
    work.markSaved()
  }

  /** A record whose fields are unchanged leaves the sections as they are, with the user's place and undo steps. */
  function show(record: AgentConfigRecord) {
    status.load(record)
    const isNew = Object.keys(savedPart()).some(
      field => !isSameStored(Reflect.get(record, field), Reflect.get(loaded, field)),
    )
    if (isNew || !isLoaded.value) loadSections(record)
  }

  const firstLoad = useLoader(() => beforeLoad().then(fetchRecord), {
    onData(record) {
      show(record)
      isLoaded.value = true
    },
  })

  /** Keeps unsaved edits. */
  const reload = useLoader(fetchRecord, {
    onData: record => (work.isDirty() ? status.load(record) : show(record)),
  })

  async function passesChecks() {
    for (const check of checks) {
      const result = await check()
      if (typeof result === 'string') showToast(result)
      if (result !== true) return false
    }
    return true
  }

  async function send() {
    await work.update()
    for (const section of sections) await section.prepareSave?.()
    const sent = fields()
    await api.agent.updateAgentConfig(agentId, sent)
    loaded = { ...loaded, ...sent }
    for (const section of sections) section.onSaved?.()
    work.markSaved()
  }

  const save = exclusive(async () => {
    if (!isLoaded.value || !(await passesChecks())) return
    try {
      await withLoading(t('common.saving'), send())
    } catch (error) {
      const fallback = error instanceof ApiError ? 'roleConfig.configSaveFailed' : 'roleConfig.uploadFailed'
      return showFailure(error, t(fallback))
    }
    showToast(t('roleConfig.configSavedTitle'), {
      subtitle: t('roleConfig.configSavedDesc'),
      icon: 'success',
    })
    emitAppEvent('agent:refresh')
    // A reload from before the save would bring the old record.
    if (status.isPublishAuditPending || reload.loading) void reload.load()
  })

  return proxyRefs({
    isLoaded,
    loadFailure: computed(() => {
      const { failed, error } = firstLoad
      return failed ? { error, text: failureText(error, t('roleConfig.loadFailed')) } : undefined
    }),
    load: firstLoad.load,
    reload: reload.load,
    save,
  })
}
