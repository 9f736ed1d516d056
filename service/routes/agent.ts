import { randomUUID } from 'node:crypto'
import { agentsOf, newAgent, ownAgent, type Agent } from '../agents'
import { remember, type ChatSession } from '../chat/history'
import { speak, toMp3, voiceOf } from '../chat/voice'
import { readHistoryFile } from '../history-file'
import { pageOf } from '../paging'
import { fileUrl, Refusal, type Call, type Service } from '../service'
import { findDevice } from './device'

const quotaOf = (call: Call) => ({
  limit: 10,
  used: agentsOf(call).length,
  member: false,
  memberLimit: 30,
})

/** A doll moves in with the caller, if there is room; gives its id. */
export function moveIn(call: Call, doll: Omit<Agent, 'agentId'>): string {
  const { used, limit } = quotaOf(call)
  if (used >= limit) throw new Refusal(55008, '娃屋住满啦，先送走一只，再来接新娃吧')
  if (!doll.agentName.trim()) throw new Refusal(400, '请先给娃起个名字')
  const agentId = String(++lastId)
  call.state.agents.push({ ...doll, agentId, userId: call.user.id })
  return agentId
}
let lastId = 4000

export function agent(service: Service) {
  let visits = 0

  service.on('GET /agent/list', call =>
    agentsOf(call).map(({ userId: _, greeting: _greeting, welcomeWords: _words, ...record }) => record),
  )
  service.on('GET /agent/quota', quotaOf)
  service.on('POST /agent', call => {
    const { agentName = '', deviceCode } = call.body
    const bind = deviceCode && findDevice(call.state, deviceCode)
    const agentId = moveIn(call, newAgent(agentName))
    if (bind) bind(agentId)
    return agentId
  })
  service.on('PUT /agent/{agentId}', call => {
    const doll = ownAgent(call)
    const { agentName = doll.agentName, systemPrompt = doll.systemPrompt } = call.body
    Object.assign(doll, { agentName, systemPrompt })
  })
  service.on('POST /agent/image', ({ body }) => service.keepUpload(body.file, 'agent'))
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

  /** A trial chat asks about a stranger's doll. */
  service.on('GET /agent/{agentId}/chat-config', ({ state, params }) => {
    const found = state.agents.find(({ agentId }) => agentId === params.agentId)
    if (!found) throw new Refusal(404, '这只娃已经不在了')
    const { agentName, agentLogo, tileConsumeEnabled = 0, chatBubbleStyle, chatBackgroundUrl } = found
    return { agentName, agentLogo, tileConsumeEnabled, chatBubbleStyle, chatBackgroundUrl }
  })
  service.on('PUT /agent/{agentId}/tile-consume', call => {
    ownAgent(call).tileConsumeEnabled = call.body.enabled
  })
  service.on('PUT /agent/{agentId}/bubble-style', call => {
    ownAgent(call).chatBubbleStyle = call.body.style
  })
  service.on('PUT /agent/{agentId}/chat-background', call => {
    return (ownAgent(call).chatBackgroundUrl = call.body.chatBackgroundUrl)
  })
  service.on('POST /agent/{agentId}/background-music', async call => {
    ownAgent(call)
    const objectPath = await service.keepUpload(call.body.file, 'music')
    return { objectPath, name: call.body.file.name, url: fileUrl(call, objectPath) }
  })
  service.on('GET /agent/{agentId}/background-music/url', call => {
    ownAgent(call)
    if (!service.files.has(call.query.objectPath)) throw new Refusal(404, '这首音乐已经不在了')
    return fileUrl(call, call.query.objectPath)
  })

  const chatsOf = (call: Call) => {
    const { agentId } = ownAgent(call)
    return call.state.chats.filter(session => session.agentId === agentId)
  }
  service.on('GET /agent/{agentId}/sessions', call => {
    const sessions = chatsOf(call).map(({ sessionId, createdAt, rows }) => ({
      sessionId,
      createdAt,
      chatCount: rows.length,
    }))
    return pageOf(sessions, call.query)
  })
  service.on('GET /agent/{agentId}/chat-history/{sessionId}', call => {
    const found = chatsOf(call).find(({ sessionId }) => sessionId === call.params.sessionId)
    return found?.rows.map(({ image, recording: _, ...row }) => ({
      ...row,
      ...(image && { imageUrl: fileUrl(call, image) }),
    }))
  })

  service.on('POST /agent/{agentId}/chat-history/import/preview', async call => {
    ownAgent(call)
    return (await readHistoryFile(call.body.file)).map(({ title, messages }) => ({
      title,
      messageCount: messages.length,
      messages: messages.slice(0, 10),
    }))
  })
  service.on('POST /agent/{agentId}/chat-history/import', async call => {
    const doll = ownAgent(call)
    const titles = call.context.req.queries('titles')
    for (const { title, messages } of await readHistoryFile(call.body.file)) {
      if (titles && !titles.includes(title ?? '')) continue
      const session: ChatSession = {
        sessionId: randomUUID(),
        agentId: doll.agentId,
        createdAt: Date.now(),
        rows: [],
      }
      for (const message of messages) remember(call.state.chats, session, doll, message)
    }
  })

  /** What was said once is said again when somebody asks for it; the player that fetches it sends no login. */
  const sounds = new Map<string, Uint8Array<ArrayBuffer>>()
  service.on('POST /agent/audio/{audioId}', async ({ state, params, user }) => {
    for (const { agentId, rows } of state.chats) {
      const row = rows.find(({ audioId }) => audioId === params.audioId)
      const speaker = state.agents.find(agent => agent.agentId === agentId)
      if (!row || speaker?.userId !== user.id) continue
      const token = randomUUID()
      const pitch = row.chatType === 1 ? 190 : voiceOf(speaker)
      const recording = service.files.get(row.recording ?? '')?.bytes
      sounds.set(token, recording ?? (await toMp3(speak(row.content, pitch))))
      return token
    }
    throw new Refusal(404, '这段声音已经不在了')
  })
  service.on(
    'GET /agent/play/{token}',
    ({ params }) => new Response(sounds.get(params.token), { headers: { 'Content-Type': 'audio/mpeg' } }),
    { isPublic: true },
  )
}
