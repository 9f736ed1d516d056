import { reactive, ref, shallowRef } from 'vue'
import { api } from '@/api'
import type { FoundConversation } from '@/api/modules/agent'
import { titlesToImport } from '@/features/doll/history-import'
import { emitAppEvent } from '@/shell/events'
import { relaunchPage, useClosePage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { createOnce } from '@/utils/async/write'
import { handleAgentQuotaError } from '@/features/doll/agent-quota'
import { useDollCreation } from '@/features/doll/creation'
import { markHomeGuideAutoPending } from '@/features/onboarding/home-guide'

export interface Persona {
  agentName: string
  systemPrompt: string
}

/** Imports a file's conversations into the given doll, or into a new one, whose id `onCreated` gets. */
export function createTransfer(givenId: string | undefined, onCreated: (agentId: string) => void) {
  let agentId = givenId ?? ''
  let isNewDoll = false
  let source: File
  const found = shallowRef<FoundConversation[]>([])
  const previewOpen = ref(false)
  /** The progress of the running step; `text` is empty when idle. */
  const work = reactive({ text: '', /** Upload progress, 0 to 1. */ part: 0, done: false })
  const closePage = useClosePage()

  const begin = (text: string) => Object.assign(work, { text, part: 0 })
  const follow = (part: number) => (work.part = part)
  function fail(error: unknown, fallback: string) {
    work.text = ''
    showFailure(error, fallback)
  }
  const createDoll = useDollCreation()
  const importOnce = createOnce({
    send: api.agent.importChatHistory,
    async list() {
      const sessions = await api.agent.getAgentSessions(agentId, { page: 1, limit: 1000 })
      return sessions.map(({ sessionId, id = '' }) => ({ id: sessionId ?? id }))
    },
  })

  /** Creates or updates the doll; a retry reuses the one already created. False if that failed. */
  async function prepareDoll({ agentName, systemPrompt }: Persona): Promise<boolean> {
    const isNew = !agentId
    try {
      if (isNew) {
        agentId = (await createDoll({ agentName, deviceCode: '' })).id
        onCreated(agentId)
        markHomeGuideAutoPending(userStore.state.userInfo)
        emitAppEvent('agent:refresh')
      }
      if (systemPrompt || !isNew) await api.agent.updateAgentConfig(agentId, { agentName, systemPrompt })
      return true
    } catch (error) {
      if (handleAgentQuotaError(error)) work.text = ''
      else fail(error, t(agentId ? 'roleConfig.configSaveFailed' : 'importAgent.createFail'))
      return false
    }
  }

  return {
    work,
    found,
    previewOpen,

    /** Shows what the service finds in the file. Only a new doll gets a persona. */
    async preview(file: File, persona?: Persona) {
      begin(t('importAgent.processing'))
      isNewDoll = !!persona
      if (persona && !(await prepareDoll(persona))) return
      try {
        const { data } = await api.agent.previewChatHistory(agentId, file, follow)
        if (!data?.length) return fail(undefined, t('importAgent.noRecords'))
        source = file
        found.value = data
        previewOpen.value = true
        work.text = ''
      } catch (error) {
        fail(error, t('importAgent.previewFail'))
      }
    },

    async confirmImport(chosen: FoundConversation[]) {
      if (work.text) return
      if (!chosen.length) return showToast(t('importAgent.pickAgent'), { icon: 'error' })
      const titles = titlesToImport(found.value, chosen)
      if (!titles) return fail(undefined, t('importAgent.importFail'))
      begin(t('importAgent.importing'))
      try {
        await importOnce(agentId, source, titles, follow)
      } catch (error) {
        return fail(error, t('importAgent.importFail'))
      }
      previewOpen.value = false
      Object.assign(work, { text: t('importAgent.importSuccess'), done: true })
      closePage({
        after: 1200,
        by: isNewDoll ? () => relaunchPage('pages/home/index/index', { agentId }) : undefined,
      })
    },
  }
}
