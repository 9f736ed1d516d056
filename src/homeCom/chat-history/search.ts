import { proxyRefs, ref, watch } from 'vue'
import { api } from '@/api'
import { usePagedList } from '@/utils/async/paged-list'
import { useTimer } from '@/utils/async/timer'

const typingPause = 400

/** Searches a doll's messages while the user types. */
export function useHistorySearch(agentId: string) {
  const input = ref('')
  /** Of the current search; empty when there is none. */
  const keyword = ref('')
  const timer = useTimer()
  const hits = usePagedList(
    async (page, limit) => ({
      items: agentId
        ? await api.agent.searchAgentChatHistory(agentId, { keyword: keyword.value, page, limit })
        : [],
    }),
    { key: hit => hit.id ?? JSON.stringify(hit), pageSize: 20 },
  )

  /** An empty text ends the search. */
  function start(text: string) {
    timer.cancel()
    keyword.value = text
    if (text) void hits.reload()
    else hits.clear()
  }

  watch(
    input,
    typed => {
      const text = typed.trim()
      if (text) timer.start(typingPause, () => start(text))
      else start('')
    },
    { flush: 'sync' },
  )

  return proxyRefs({ input, keyword, hits, start, exit: () => start('') })
}
