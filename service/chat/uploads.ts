import { ownAgent, type Agent } from '../agents'
import { fileUrl, Refusal, type Call } from '../service'
import { refusal, spend } from './allowance'
import { answer } from './answers'
import { wordsHeard } from './heard'
import { currentSession, remember } from './history'
import { readMp3 } from './mp3'
import { describe, look } from './sight'
import { soundOf } from './voice'

/** Listens to a recording and answers it. */
export async function hearRecording(call: Call) {
  const { service, body, locale } = call
  const { agent, keep } = openTalk(call)
  const bytes = new Uint8Array(await body.audio.arrayBuffer())
  const recording = readMp3(bytes)
  if (!recording) throw new Refusal(400, '录音格式不正确')
  const said = service.chat.transcripts.shift() ?? wordsHeard(locale, recording.seconds * 1000)
  const reply = answer(agent, said, service.chat.said).join('')
  const sound = body.replyMode === 'text' ? undefined : await keepSound(call, agent, reply)
  keep({ chatType: 1, content: said, heard: true, recording: service.keepFile(bytes, 'audio/mpeg', 'voice') })
  keep({ chatType: 2, content: reply, heard: !!sound })
  return { sttText: said, replyText: reply, ...sound }
}

/** A reply to be heard, and where it lies. */
export async function keepSound(call: Call, agent: Agent, reply: string) {
  const path = call.service.keepFile(await soundOf(agent, reply), 'audio/mpeg', 'voice')
  return { audioUrl: fileUrl(call, path), audioFormat: 'mp3' }
}

/** Looks at a picture and says what there is to see. */
export async function seePicture(call: Call) {
  const { service, body } = call
  const { agent, session, keep } = openTalk(call)
  const sight = look(new Uint8Array(await body.image.arrayBuffer()))
  if (!sight) throw new Refusal(400, '这张图片打不开，换一张试试')
  const reply = describe(sight, body.question)
  const image = await service.keepUpload(body.image, 'chat')
  keep({ chatType: 1, content: body.question, image })
  keep({ chatType: 2, content: reply, heard: true })
  const sound = await soundOf(agent, reply)
  return {
    sessionId: session.sessionId,
    imageUrl: image,
    response: reply,
    replyAudioFrame: Buffer.from(sound).toString('base64'),
    audioFormat: 'mp3',
  }
}

/** The conversation that a call belongs to; without an id, the one that still goes on. Of a trial nothing is kept. */
export function openTalk(call: Call) {
  const { service, state, body, user } = call
  const { trial = false } = body
  const stranger = trial && state.agents.find(({ agentId }) => agentId === body.agentId)
  const agent: Agent = stranger || ownAgent(call, body.agentId)
  const { sessions } = service.chat
  const session = body.sessionId ? sessions.get(body.sessionId) : currentSession(state.chats, agent.agentId)
  if (!session) throw new Refusal(54005, '会话已失效，请重新开始')
  sessions.set(session.sessionId, session)

  const reason = refusal(user, agent, trial)
  if (reason === 'TILE_REQUIRED') throw new Refusal(55001, '今日额度已用完，开启瓦片消耗后可继续')
  if (reason) throw new Refusal(55002, '瓦片余额不足，请充值')

  function keep(row: Parameters<typeof remember>[3]) {
    spend(user, row.content)
    if (!trial) remember(state.chats, session!, agent, row)
  }
  return { agent, session, keep }
}
