import { randomUUID } from 'node:crypto'
import { agentsOf, allAgents, findAgent, newAgent, ownAgent, type Agent } from '../agents'
import { addRow, chatsOf, newSession, readableContent, sessionsWith } from '../chat/history'
import { speak, toMp3, voiceOf } from '../chat/voice'
import { readHistoryFile } from '../chat/history-file'
import { lineFor } from '../language'
import { pageOf } from '../paging'
import { benefitsOf, isMember, memberBenefits } from '../payment/membership'
import { shownModelOf } from '../live2d/packages'
import { removeEntry } from '../records'
import { fileUrl, Refusal, type Call, type Service } from '../service'
import { slice } from '../state'
import { findVoice } from '../voices/slots'
import { findDevice } from './device'

const quotaOf = (call: Call) => ({
  limit: benefitsOf(call).agentMaxCount,
  used: agentsOf(call).length,
  member: isMember(call),
  memberLimit: memberBenefits.agentMaxCount,
})

const countersOf = slice(() => ({ lastId: 4000, welcomeWords: 0 }))
/** Audio by play token. */
const clipsOf = slice(() => new Map<string, Uint8Array<ArrayBuffer>>())

/** Adds a doll for the caller if the quota allows it, and returns its id. */
export function addAgent(call: Call, doll: Omit<Agent, 'agentId'>): string {
  const { used, limit } = quotaOf(call)
  if (used >= limit)
    throw new Refusal(55008, {
      zh: '娃屋住满啦，先送走一只，再来接新娃吧',
      en: 'Your doll house is full. Let one go before welcoming a new one',
    })
  if (!doll.agentName.trim())
    throw new Refusal(400, { zh: '请先给娃起个名字', en: 'Please give your doll a name first' })
  const agentId = String(++countersOf(call).lastId)
  allAgents(call).push({ ...doll, agentId, userId: call.user.id })
  return agentId
}

export function agent(service: Service) {
  service.on('GET /agent/list', call =>
    agentsOf(call).map(({ userId: _, greeting: _greeting, welcomeWords: _words, config, ...record }) => ({
      ...record,
      ttsVoiceName: findVoice(call, config?.ttsVoiceId)?.name,
    })),
  )
  service.on('GET /agent/quota', quotaOf)
  service.on('POST /agent', call => {
    const { agentName = '', deviceCode } = call.body
    const bind = deviceCode && findDevice(call, deviceCode)
    const agentId = addAgent(call, newAgent(agentName))
    if (bind) bind(agentId)
    return agentId
  })
  service.on('POST /agent/image', ({ body }) => service.keepUpload(body.file, 'agent'))
  service.on('GET /agent/{agentId}/welcome', call => {
    const { welcomeWords } = ownAgent(call)
    const language = (call.query.lang ?? call.locale) as keyof typeof welcomeWords
    const words = welcomeWords[language] ?? welcomeWords['zh-CN']
    return words[countersOf(call).welcomeWords++ % words.length]
  })
  service.on('POST /agent/{agentId}/proactive/read', call => {
    const agent = ownAgent(call)
    if (!agent.proactiveMessage) return
    // In the ongoing conversation, the app would join it to the doll's latest answer.
    const session = newSession(agent.agentId)
    const content = lineFor(call, agent.proactiveMessage)
    addRow(chatsOf(call).sessions, session, agent, { chatType: 2, content })
    agent.proactiveMessage = null
  })
  service.on('DELETE /agent/{agentId}', call => {
    const found = ownAgent(call)
    if (found.citedCnt)
      throw new Refusal(55011, {
        zh: '该娃正在被引用，暂时无法删除',
        en: 'This doll is currently referenced and cannot be deleted',
      })
    removeEntry(allAgents(call), found)
    const original = findAgent(call, found.oriId)
    if (original?.citedCnt) original.citedCnt--
  })

  // Not limited to the caller's dolls: a trial chat asks about somebody else's.
  service.on('GET /agent/{agentId}/chat-config', call => {
    const found = findAgent(call, call.params.agentId)
    if (!found) throw new Refusal(404, { zh: '这只娃已经不在了', en: 'This doll is no longer there' })
    const { agentName, agentLogo, tileConsumeEnabled = 0, chatBubbleStyle, chatBackgroundUrl } = found
    return {
      agentName,
      agentLogo,
      tileConsumeEnabled,
      chatBubbleStyle,
      chatBackgroundUrl,
      ...shownModelOf(call, found),
    }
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
    if (!service.files.has(call.query.objectPath))
      throw new Refusal(404, { zh: '这首音乐已经不在了', en: 'This music is no longer there' })
    return fileUrl(call, call.query.objectPath)
  })

  service.on('GET /agent/{agentId}/sessions', call => {
    ownAgent(call).unreadCount = 0
    const sessions = sessionsWith(call, ownAgent(call)).map(({ sessionId, createdAt, rows }) => ({
      sessionId,
      createdAt,
      chatCount: rows.length,
    }))
    return pageOf(sessions, call.query)
  })
  service.on('GET /agent/{agentId}/chat-search', call => {
    const keyword = (call.query.keyword ?? '').toLowerCase()
    const hits = sessionsWith(call, ownAgent(call)).flatMap(({ sessionId, rows }) =>
      rows
        .filter(row => readableContent(row).toLowerCase().includes(keyword))
        .map(({ id, chatType, content, createdAt }) => ({ id, sessionId, chatType, content, createdAt }))
        .reverse(),
    )
    return pageOf(hits, call.query)
  })
  service.on('GET /agent/{agentId}/chat-history/{sessionId}', call => {
    const found = sessionsWith(call, ownAgent(call)).find(
      ({ sessionId }) => sessionId === call.params.sessionId,
    )
    return (found?.rows ?? []).map(({ image, recording: _, versions: _versions, ...row }) => ({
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
      const session = newSession(doll.agentId)
      for (const message of messages) addRow(chatsOf(call).sessions, session, doll, message)
    }
  })

  // The audio is synthesised on demand. Playing it takes a token because an audio element sends no login.
  service.on('POST /agent/audio/{audioId}', async call => {
    for (const { agentId, rows } of chatsOf(call).sessions) {
      const row = rows.find(({ audioId }) => audioId === call.params.audioId)
      const speaker = findAgent(call, agentId)
      if (!row || !speaker) continue
      const token = randomUUID()
      const voice = row.chatType === 1 ? 190 : voiceOf(call, speaker)
      const recording = service.files.get(row.recording ?? '')?.bytes
      clipsOf(call).set(token, recording ?? (await toMp3(speak(row.content, voice))))
      return token
    }
    throw new Refusal(404, { zh: '这段声音已经不在了', en: 'This recording is no longer there' })
  })
  service.onPublic(
    'GET /agent/play/{token}',
    call => new Response(clipsOf(call).get(call.params.token), { headers: { 'Content-Type': 'audio/mpeg' } }),
  )
}
