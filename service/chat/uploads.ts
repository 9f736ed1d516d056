import type { Id } from '../../src/api/call'
import { findAgent, ownAgent, type Agent } from '../agents'
import { benefitsOf } from '../payment/membership'
import { fileUrl, Refusal, type Call, type CallTo } from '../service'
import { allowanceOf, quotaCloseReason, spend } from './allowance'
import { answer } from './answers'
import { chatOf } from './chat'
import { addRow, chatsOf, currentSession } from './history'
import { readMp3 } from './mp3'
import { simulatedTranscript } from './transcripts'
import { analysePicture, describePicture } from './vision'
import { soundOf } from './voice'

/** Stores a recording and returns its transcript. */
export async function keepRecording(call: Call, audio: File) {
  const bytes = new Uint8Array(await audio.arrayBuffer())
  const recording = readMp3(bytes)
  if (!recording) throw new Refusal(400, { zh: '录音格式不正确', en: 'This recording cannot be read' })
  const { seconds } = recording
  const said = chatOf(call).transcripts.shift() ?? simulatedTranscript(call.locale, seconds * 1000)
  return { said, seconds, path: call.service.keepFile(bytes, 'audio/mpeg', 'voice') }
}

export async function answerRecording(call: CallTo<'POST /app/chat/audio'>) {
  const { body } = call
  const { agent, store } = openConversation(call)
  const { said, path } = await keepRecording(call, body.audio)
  const reply = answer(agent, said, chatOf(call).said, call.locale).join('')
  const sound = body.replyMode === 'text' ? undefined : await storeSpeech(call, agent, reply)
  store({ chatType: 1, content: said, hasAudio: true, recording: path })
  store({ chatType: 2, content: reply, hasAudio: !!sound })
  return { sttText: said, replyText: reply, ...sound }
}

/** Synthesises the reply and stores its audio. */
export async function storeSpeech(call: Call, agent: Agent, reply: string) {
  const path = call.service.keepFile(await soundOf(call, agent, reply), 'audio/mpeg', 'voice')
  return { audioUrl: fileUrl(call, path), audioFormat: 'mp3' }
}

/** Analyses a picture and counts it against the daily limit. */
export async function analyseUpload(call: Call, image: File) {
  const picture = analysePicture(new Uint8Array(await image.arrayBuffer()))
  if (!picture)
    throw new Refusal(400, {
      zh: '这张图片打不开，换一张试试',
      en: "This picture won't open. Choose another",
    })
  const allowance = allowanceOf(call)
  if (allowance.pictures >= benefitsOf(call).dailyImageLimit)
    throw new Refusal(55007, { zh: '今日图片次数已达上限', en: 'You have reached the daily image limit' })
  allowance.pictures++
  return picture
}

export async function answerPicture(call: CallTo<'POST /app/chat/vision'>) {
  const { service, body } = call
  const { agent, session, store } = openConversation(call)
  const picture = await analyseUpload(call, body.image)
  const reply = describePicture(picture, body.question, call.locale)
  const image = await service.keepUpload(body.image, 'chat')
  store({ chatType: 1, content: body.question, image })
  store({ chatType: 2, content: reply, hasAudio: true })
  const sound = await soundOf(call, agent, reply)
  return {
    sessionId: session.sessionId,
    imageUrl: image,
    response: reply,
    replyAudioFrame: Buffer.from(sound).toString('base64'),
    audioFormat: 'mp3',
  }
}

/** The request's conversation, or without a session id the ongoing one. A trial stores no messages. */
export function openConversation(
  call: Call & { body: { agentId: Id; sessionId?: string; trial?: boolean } },
) {
  const { body } = call
  const { trial = false } = body
  const stranger = trial && findAgent(call, body.agentId)
  const agent: Agent = stranger || ownAgent(call, body.agentId)
  const { sessions } = chatOf(call)
  const session = body.sessionId
    ? sessions.get(body.sessionId)
    : currentSession(chatsOf(call).sessions, agent.agentId)
  if (!session)
    throw new Refusal(54005, { zh: '会话已失效，请重新开始', en: 'This chat has ended, please try again' })
  sessions.set(session.sessionId, session)

  const reason = quotaCloseReason(call, agent, trial)
  if (reason === 'TILE_REQUIRED')
    throw new Refusal(55001, {
      zh: '今日额度已用完，开启瓦片消耗后可继续',
      en: 'Turn on tile spending to keep chatting',
    })
  if (reason) throw new Refusal(55002, { zh: '瓦片余额不足，请充值', en: 'Out of tiles. Please top up' })

  function store(row: Parameters<typeof addRow>[3], into = session!) {
    spend(call, row.content, !trial && !!agent.tileConsumeEnabled)
    if (!trial) addRow(chatsOf(call).sessions, into, agent, row)
  }
  return { agent, session, store }
}
