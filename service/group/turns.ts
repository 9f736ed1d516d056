import { randomUUID } from 'node:crypto'
import type { Agent } from '../agents'
import { allowanceOf, spend } from '../chat/allowance'
import { answer, isDespair } from '../chat/answers'
import { chatOf } from '../chat/chat'
import { nextRowId } from '../chat/rows'
import { analyseUpload, keepRecording, storeSpeech } from '../chat/uploads'
import { describePicture } from '../chat/vision'
import { fileUrl, Refusal, type Call, type CallTo } from '../service'
import { describeMember, membersOf, sessionRoom, type Room, type RoomMessage } from './rooms'

type SessionCall<Action extends string> = `POST /app/group-chat/sessions/{sessionId}/${Action}`
type TurnCall = Call & { body: { replyMode?: string } }

/** The session's room, if the user may still chat today. */
function openRoom(call: Call): Room {
  const room = sessionRoom(call)
  const { used, limit } = allowanceOf(call)
  if (used >= limit)
    throw new Refusal(55007, { zh: '今日畅聊额度已达上限', en: "You have reached today's chat limit" })
  return room
}

const smallTalk = ['who', 'food', 'weather', 'love', 'happy', 'work', 'hello'] as const

/**
 * The doll's answer. Where that would repeat a phrase, which the app hides, it makes small talk, or after words of despair
 * adds a second phrase.
 */
function lineOf(call: Call, doll: Agent, heard: string): string {
  const { said } = chatOf(call)
  const latest = said.slice(-10)
  const line = answer(doll, heard, said, call.locale).join('')
  if (!latest.includes(said.at(-1)!)) return line
  if (isDespair(heard)) return `${line}\n${answer(doll, heard, said, call.locale).join('')}`
  said.pop()
  return answer(doll, heard, said, call.locale, smallTalk).join('')
}

/** The members, beginning with the one after the doll that spoke last. */
function nextSpeakers(call: Call, room: Room): Agent[] {
  const members = membersOf(call, room)
  const last = room.messages.findLast(({ agentId }) => agentId)
  const first = members.findIndex(({ agentId }) => agentId === last?.agentId) + 1
  return [...members.slice(first), ...members.slice(0, first)]
}

async function say(call: TurnCall, doll: Agent, turnId: string, content: string): Promise<RoomMessage> {
  const speech = call.body.replyMode === 'text' ? undefined : await storeSpeech(call, doll, content)
  spend(call, content)
  return {
    id: nextRowId(),
    turnId,
    senderType: 2,
    ...describeMember(doll),
    content,
    audioUrl: speech?.audioUrl,
  }
}

/**
 * Up to three dolls answer, and one after words of despair. In every fourth turn the last one nearly repeats the first, as
 * real models do.
 */
async function takeTurn(
  call: TurnCall,
  room: Room,
  said: Pick<RoomMessage, 'content' | 'imageUrl' | 'audioUrl' | 'audioDuration'>,
  firstLine?: string,
) {
  const turnId = randomUUID()
  const userMessage = { ...said, id: nextRowId(), turnId, senderType: 1 }
  room.messages.push(userMessage)
  spend(call, said.content)
  const isRepeating = room.messages.filter(({ senderType }) => senderType === 1).length % 4 === 0
  const speakers = nextSpeakers(call, room).slice(0, isDespair(said.content) ? 1 : 3)
  const replies: RoomMessage[] = []
  function nextLine(doll: Agent): string {
    const [first] = replies
    if (!first && firstLine) return firstLine
    if (first && isRepeating && doll === speakers.at(-1)) return `${first.content}～`
    return lineOf(call, doll, said.content || first.content)
  }
  for (const doll of speakers) replies.push(await say(call, doll, turnId, nextLine(doll)))
  room.messages.push(...replies)
  return { turnId, userMessage, replies }
}

export function answerText(call: CallTo<SessionCall<'text'>>) {
  const content = call.body.content?.trim()
  if (!content) throw new Refusal(400, { zh: '消息不能为空', en: 'The message cannot be empty' })
  return takeTurn(call, openRoom(call), { content })
}

export async function answerImage(call: CallTo<SessionCall<'image'>>) {
  const { image, caption = '' } = call.body
  const room = openRoom(call)
  const description = describePicture(await analyseUpload(call, image), caption, call.locale)
  const imageUrl = await call.service.keepUpload(image, 'chat')
  return takeTurn(call, room, { content: caption, imageUrl }, description)
}

export async function answerAudio(call: CallTo<SessionCall<'audio'>>) {
  const room = openRoom(call)
  const { said, seconds, path } = await keepRecording(call, call.body.audio)
  const turn = await takeTurn(call, room, {
    content: said,
    audioUrl: fileUrl(call, path),
    audioDuration: seconds,
  })
  return { ...turn, sttText: said }
}

/** The next doll makes small talk, in the language of the user's last message, but not after words of despair. */
export async function talkOn(call: CallTo<SessionCall<'auto'>>) {
  const room = openRoom(call)
  const [doll] = nextSpeakers(call, room)
  const heard =
    room.messages.findLast(({ senderType, content }) => senderType === 1 && content)?.content ?? ''
  if (!doll || isDespair(heard)) return { replies: [] }
  const turnId = randomUUID()
  const line = answer(doll, heard, chatOf(call).said, call.locale, smallTalk).join('')
  const reply = await say(call, doll, turnId, line)
  room.messages.push(reply)
  return { turnId, replies: [reply] }
}

export async function regenerate(call: CallTo<SessionCall<'regenerate'>>) {
  const room = openRoom(call)
  const old = room.messages.find(({ id }) => id === Number(call.body.messageId))
  const doll = membersOf(call, room).find(({ agentId }) => agentId === old?.agentId)
  if (!old || !doll)
    throw new Refusal(400, { zh: '这条回复不能重新生成', en: 'This reply cannot be regenerated' })
  const heard = room.messages.find(({ turnId }) => turnId === old.turnId)!.content || old.content
  return { replies: [Object.assign(old, await say(call, doll, old.turnId, lineOf(call, doll, heard)))] }
}

/** Removes the turn and everything after it. */
export function recall(call: CallTo<SessionCall<'recall'>>) {
  const { messages } = sessionRoom(call)
  const index = messages.findIndex(({ turnId }) => turnId === call.body.turnId)
  if (index < 0) throw new Refusal(400, { zh: '这条消息已经不在了', en: 'This message is no longer there' })
  messages.splice(index)
}
