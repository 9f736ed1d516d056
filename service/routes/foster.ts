import { randomUUID } from 'node:crypto'
import { findAgent, ownAgent } from '../agents'
import { sessionsWith } from '../chat/history'
import { dateTimeOf, daysSince } from '../dates'
import { fosterAcceptedMessage, fosterCancelledMessage, sendMessage } from '../messages/messages'
import { removeEntry } from '../records'
import { activeFosterings, fosteringOf, isFosterCopy } from '../world/fostering'
import { fileUrl, Refusal, type Call, type Service } from '../service'
import { findPerson } from '../world/social'
import { addAgent } from './agent'
import { linkTo } from './share'

const shareLifetime = 7 * 86_400_000

/** Undefined for an unknown or expired code, and when the doll is gone. */
function findShare(call: Call, code: string) {
  const share = fosteringOf(call).shares.get(code)
  const doll = share && share.expiresAt > Date.now() && findAgent(call, share.agentId)
  return doll ? { ...share, doll } : undefined
}

export function foster(service: Service) {
  service.on('POST /app/foster/share', call => {
    const { agentId, includeIntro, includeChat, chatMessageIds } = call.body
    const doll = ownAgent(call, agentId)
    if (isFosterCopy(doll))
      throw new Refusal(403, {
        zh: '寄养的娃不能再寄养给别人',
        en: 'A fostered doll cannot be fostered again',
      })
    const chats = sessionsWith(call, doll)
      .flatMap(({ rows }) => rows)
      .filter(({ id }) => includeChat && chatMessageIds.includes(String(id)))
      .map(({ chatType, content }) => ({ role: chatType === 1 ? 'user' : 'ai', content }))
    const shareCode = randomUUID().slice(0, 8)
    const expiresAt = Date.now() + shareLifetime
    fosteringOf(call).shares.set(shareCode, { agentId: doll.agentId, includeIntro, chats, expiresAt })
    const { url } = linkTo(call, 'pages/world/foster/accept/index', { code: shareCode })
    return { url, shareCode, agentName: doll.agentName }
  })
  service.onPublic('GET /app/foster/share/info/{shareCode}', call => {
    const share = findShare(call, call.params.shareCode)
    if (!share) return { valid: false }
    const { doll, includeIntro, chats, expiresAt } = share
    return {
      valid: true,
      agentName: doll.agentName,
      agentAvatar: doll.agentLogo,
      photo: doll.agentAvatar,
      tags: doll.tags,
      intro: includeIntro ? doll.systemPrompt : '',
      chats,
      expireAt: dateTimeOf(expiresAt),
    }
  })
  service.on('POST /app/foster/bind', call => {
    const doll = findShare(call, call.body.shareCode)?.doll
    const userId = call.user.id
    if (!doll)
      throw new Refusal(404, {
        zh: '该寄养分享不存在或已失效',
        en: "This foster link doesn't exist or has expired",
      })
    if (doll.userId === userId)
      throw new Refusal(400, {
        zh: '这是你自己的娃，把链接发给好友吧',
        en: 'This doll is yours, send the link to a friend',
      })
    if (activeFosterings(call).some(other => other.agentId === doll.agentId && other.userId === userId))
      throw new Refusal(400, { zh: '你已经在寄养这只娃了', en: 'You are already fostering this doll' })
    const copyId = addAgent(call, {
      ...doll,
      oriId: doll.agentId,
      publishStatus: 6,
      citedCnt: 0,
      adoptCnt: null,
      proactiveMessage: null,
      lastChatContent: null,
      lastChatAt: null,
      createdAt: Date.now(),
    })
    const fostering = { fosterId: randomUUID(), agentId: doll.agentId, userId, copyId, since: Date.now() }
    fosteringOf(call).fosterings.unshift(fostering)
    sendMessage(call, doll.userId, fosterAcceptedMessage(call.user, doll))
    return { agentId: copyId }
  })
  service.on('GET /app/foster/state/{agentId}', call => ({ fostered: isFosterCopy(ownAgent(call)) }))
  service.on('GET /app/foster/list/{agentId}', call => {
    const { agentId } = ownAgent(call)
    return activeFosterings(call)
      .filter(fostering => fostering.agentId === agentId)
      .map(({ fosterId, userId, copyId, since }) => {
        const person = findPerson(call, userId)
        const lastChatAt = findAgent(call, copyId)?.lastChatAt
        return {
          fosterId,
          nickname: person?.nickname,
          avatar: person?.avatar && fileUrl(call, person.avatar),
          gender: person?.sex,
          fosterDays: daysSince(since),
          lastChatAt: lastChatAt ? dateTimeOf(lastChatAt) : null,
        }
      })
  })
  service.on('POST /app/foster/cancel', call => {
    const { fosterings } = fosteringOf(call)
    const found = fosterings.find(({ fosterId }) => fosterId === String(call.body.fosterId))
    if (!found) throw new Refusal(404, { zh: '这次寄养已经结束了', en: 'This foster stay has ended' })
    ownAgent(call, found.agentId)
    removeEntry(fosterings, found)
    const copy = findAgent(call, found.copyId)
    if (!copy) return
    copy.publishStatus = 7
    sendMessage(call, found.userId, fosterCancelledMessage(copy))
  })
}
