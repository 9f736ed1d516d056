import type { Agent } from '../agents'
import { Refusal, type Call, type Service } from '../service'

export const agentsOf = ({ state, user }: Call): Agent[] =>
  state.agents.filter(agent => agent.userId === user.id)

/** The doll that the path names; refuses one that is not the caller's. */
export function ownAgent(call: Call): Agent {
  const found = agentsOf(call).find(({ agentId }) => agentId === call.params.agentId)
  if (!found) throw new Refusal(404, '这只娃已经不在了')
  return found
}

export function agent(service: Service) {
  let visits = 0

  service.on('GET /agent/list', call =>
    agentsOf(call).map(({ userId: _, greeting: _greeting, welcomeWords: _words, ...record }) => record),
  )
  service.on('GET /agent/quota', call => ({
    limit: 10,
    used: agentsOf(call).length,
    member: false,
    memberLimit: 30,
  }))
  service.on('GET /agent/{agentId}/welcome', call => {
    const { welcomeWords } = ownAgent(call)
    const language = (call.query.lang ?? call.locale) as keyof typeof welcomeWords
    const words = welcomeWords[language] ?? welcomeWords['zh-CN']
    return words[visits++ % words.length]
  })
  service.on('POST /agent/{agentId}/proactive/read', call => {
    ownAgent(call).proactiveMessage = null
  })
  service.on('DELETE /agent/{agentId}', call => {
    const found = ownAgent(call)
    if (found.citedCnt) throw new Refusal(55011, '该娃正在被引用，暂时无法删除')
    call.state.agents.splice(call.state.agents.indexOf(found), 1)
  })
}
