import { computed, proxyRefs, ref, shallowReactive } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import type { AgentRecord } from '@/api/modules/agent'
import { agentIdOf, dollTypeLabel } from '@/features/doll/doll'
import { openSession } from '@/features/group-chat/session'
import { withLoading } from '@/shell/loading'
import { replacePage, type ClosePage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import { createOnce } from '@/utils/async/write'

const minDolls = 2
const maxDolls = 5

const toChoice = (agent: AgentRecord) => ({
  agentId: agentIdOf(agent),
  agentName: agent.agentName || t('chat.defaultName'),
  avatar: agent.agentLogo ?? '',
  subtitle: [agent.ttsVoiceName, dollTypeLabel(agent)].filter(Boolean).join(' · '),
})

export function useCreation(closePage: ClosePage) {
  const dolls = useLoader(async () => (await api.agent.getAgentList()).data.map(toChoice))
  void dolls.load()
  const selectedIds = shallowReactive(new Set<string>())
  /** How many more dolls a room needs. */
  const missing = computed(() => Math.max(0, minDolls - selectedIds.size))

  function toggle(agentId: string) {
    if (selectedIds.delete(agentId)) return
    if (selectedIds.size < maxDolls) selectedIds.add(agentId)
    else showToast(t('groupChat.maxReached'))
  }

  const createRoom = createOnce({
    async send(agentIds: string[]) {
      const { data } = await api.groupChat.createRoom(agentIds)
      const id = data?.roomId ?? data?.id
      if (!id) throw new Error('The response has no room id')
      return { id, roomName: data?.roomName }
    },
    list: async () => (await api.groupChat.getRooms()).data,
  })

  /** By choice of dolls. A user has only three rooms, so a retry after a failed session must not create another. */
  const createdRooms = new Map<string, { id: Id; roomName?: string | null }>()

  async function createAndOpen() {
    const members = dolls.data!.filter(({ agentId }) => selectedIds.has(agentId))
    const agentIds = members.map(({ agentId }) => agentId)
    const choice = agentIds.join()
    if (!createdRooms.has(choice)) createdRooms.set(choice, await createRoom(agentIds))
    return openSession(createdRooms.get(choice)!, members)
  }

  const submitting = ref(false)
  const start = exclusive(submitting, async () => {
    try {
      const query = await withLoading(t('groupChat.creating'), createAndOpen())
      closePage({ by: () => replacePage('pages/world/group-chat/index', query) })
    } catch (error) {
      showFailure(error, t('groupChat.createFailed'))
    }
  })

  return proxyRefs({ dolls, selectedIds, missing, toggle, submitting, start })
}
