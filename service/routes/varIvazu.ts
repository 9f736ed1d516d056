import { allAgents, findAgent, newAgent, type Agent } from '../agents'
import { commentsOn } from '../world/comments'
import { adoptionMessage, sendMessage } from '../messages/messages'
import { isFosterCopy } from '../world/fostering'
import { pageOf } from '../paging'
import { configRecordOf } from '../role/record'
import { Refusal, type Call, type Service } from '../service'
import { findPerson, isBlocking, isFollowing } from '../world/social'
import { addAgent } from './agent'

const publicAgents = (call: Call) => allAgents(call).filter(({ publishStatus }) => publishStatus === 1)
const feedTime = (doll: Agent) => doll.publishedAt ?? doll.createdAt

/** A doll that everybody may see and talk to on trial. */
function publicAgent(call: Call, id: unknown = call.params.agentId) {
  const found = findAgent(call, id)
  if (found?.publishStatus !== 1)
    throw new Refusal(404, { zh: '这只娃已经不在世界里了', en: 'This doll is no longer public' })
  return found
}

function toCard(call: Call, doll: Agent) {
  const { agentId, agentName, agentLogo, systemPrompt, userId, adoptCnt } = doll
  const { nickname, avatar } = findPerson(call, userId) ?? {}
  return {
    agentId,
    agentName,
    agentLogo,
    systemPrompt,
    adoptCnt,
    userId,
    nickname,
    avatar,
    createdAt: feedTime(doll),
    commentCount: commentsOn(call, 'AGENT', agentId).length,
  }
}

/** The world's feed and the public page of a doll. */
export function varIvazu(service: Service) {
  service.onPublic('GET /agent/word', call => {
    const { tag, name = '', enableFollow } = call.query
    const viewerId = call.user?.id
    const dolls = publicAgents(call)
      .filter(doll => !tag || doll.tags.includes(tag))
      .filter(doll => doll.agentName.toLowerCase().includes(name.toLowerCase()))
      .filter(doll => !isBlocking(call, viewerId, doll.userId))
      .filter(doll => !enableFollow || isFollowing(call, viewerId, doll.userId))
      .sort((a, b) => feedTime(b) - feedTime(a))
    const { total, list } = pageOf(dolls, call.query)
    return { total, list: list.map(doll => toCard(call, doll)) }
  })
  service.onPublic('GET /agent/word/tag/top10', call => {
    const tags = publicAgents(call).flatMap(doll => doll.tags)
    const uses = (tag: string) => tags.filter(other => other === tag).length
    return [...new Set(tags)].sort((a, b) => uses(b) - uses(a)).slice(0, 10)
  })
  service.onPublic('GET /agent/word/agentInfo/{agentId}', call => {
    const doll = publicAgent(call)
    const copy = allAgents(call).find(
      copy => copy.oriId === doll.agentId && copy.userId === call.user?.id && !isFosterCopy(copy),
    )
    return {
      ...toCard(call, doll),
      agentImages: configRecordOf(call, doll).agentImages,
      tags: doll.tags,
      enableSubscribe: Boolean(copy),
      myAgentId: copy?.agentId,
    }
  })
  service.on('POST /agent/word/copy/{agentId}', call => {
    const original = publicAgent(call)
    const name = String(call.body.agentName ?? '').trim()
    if (!name) throw new Refusal(400, { zh: '请输入娃的姓名', en: 'Please give the doll a name' })
    if (original.userId === call.user.id)
      throw new Refusal(400, {
        zh: '自己创建的娃娃不能再次生成哦～',
        en: 'You cannot adopt your own doll',
      })
    const { agentLogo, agentAvatar, introduction, systemPrompt, greeting, welcomeWords, config } = original
    const copyId = addAgent(call, {
      ...newAgent(name),
      agentLogo,
      agentAvatar,
      introduction,
      systemPrompt,
      greeting,
      welcomeWords,
      config,
      oriId: original.agentId,
    })
    sendMessage(call, original.userId, adoptionMessage(call.user, original))
    original.citedCnt++
    original.adoptCnt = (original.adoptCnt ?? 0) + 1
    return copyId
  })
  service.on('POST /agent/word/agent/report', call => void publicAgent(call, call.body.agentId))
}
