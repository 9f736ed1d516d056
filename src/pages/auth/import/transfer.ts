import { reactive, ref, shallowRef } from 'vue'
import { api } from '@/api'
import { failureText } from '@/api/http'
import type { FoundConversation } from '@/api/modules/agent'
import { titlesToImport } from '@/features/doll/history-import'
import { describeError } from '@/platform/log'
import { emitAppEvent } from '@/shell/events'
import { relaunchPage, useClosePage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { handleAgentQuotaError } from '@/features/doll/agent-quota'
import { markHomeGuideAutoPending } from '@/features/onboarding/home-guide'

export interface Persona {
  agentName: string
  systemPrompt: string
}

/** Imports a file's conversations into the given doll, or into a new one. */
export function createTransfer(existingId?: string) {
  let agentId = existingId ?? ''
  let source: File
  const found = shallowRef<FoundConversation[]>([])
  const previewOpen = ref(false)
  /** The progress of the running step; `text` is empty when idle. */
  const work = reactive({ text: '', /** Upload progress, 0 to 1. */ part: 0, done: false })
  const closePage = useClosePage()

  const begin = (text: string) => Object.assign(work, { text, part: 0 })
  const follow = (part: number) => (work.part = part)
  const fail = (text: string) => {
    work.text = ''
    showToast(text, { icon: 'error' })
  }

  /** Creates or updates the doll; a retry reuses the one already created. False if it could not be created. */
  async function prepareDoll({ agentName, systemPrompt }: Persona): Promise<boolean> {
    const isNew = !agentId
    if (isNew) {
      try {
        const { code, msg, data } = await api.agent.createAgent({ agentName, deviceCode: '' })
        if (code !== 0 || !data) {
          fail((code !== 0 && msg) || t('importAgent.createFail'))
          return false
        }
        agentId = String(data)
      } catch (error) {
        if (handleAgentQuotaError(error)) work.text = ''
        else fail(failureText(error, t('importAgent.createFail')))
        return false
      }
      markHomeGuideAutoPending(userStore.state.userInfo)
      emitAppEvent('agent:refresh')
    }
    if (systemPrompt || !isNew)
      await api.agent
        .updateAgentConfig(agentId, { agentName, systemPrompt })
        .catch(error => console.warn('[import] updating the persona failed', describeError(error)))
    return true
  }

  return {
    work,
    found,
    previewOpen,

    /** Shows what the service finds in the file. */
    async preview(file: File, persona: Persona) {
      begin(t('importAgent.processing'))
      if (!existingId && !(await prepareDoll(persona))) return
      try {
        const { data } = await api.agent.previewChatHistory(agentId, file, follow)
        if (!data?.length) return fail(t('importAgent.noRecords'))
        source = file
        found.value = data
        previewOpen.value = true
        work.text = ''
      } catch (error) {
        fail(failureText(error, t('importAgent.previewFail')))
      }
    },

    async confirmImport(chosen: FoundConversation[]) {
      if (work.text) return
      if (!chosen.length) return showToast(t('importAgent.pickAgent'), { icon: 'error' })
      const titles = titlesToImport(found.value, chosen)
      if (!titles) return fail(t('importAgent.importFail'))
      begin(t('importAgent.importing'))
      try {
        await api.agent.importChatHistory(agentId, source, titles, follow)
      } catch (error) {
        return fail(failureText(error, t('importAgent.importFail')))
      }
      previewOpen.value = false
      Object.assign(work, { text: t('importAgent.importSuccess'), done: true })
      closePage({
        after: 1200,
        by: existingId ? undefined : () => relaunchPage('pages/home/index/index', { agentId }),
      })
    },
  }
}
