import type { RelationListItem } from '../../src/api/modules/varIvazu'
import { allAgents, findAgent, type Agent } from '../agents'
import { daysSince } from '../dates'
import { activeFosterings, isFosterCopy } from '../world/fostering'
import { followMessage, sendMessage } from '../messages/messages'
import { pageOf } from '../paging'
import { Refusal, type Call, type Service } from '../service'
import { findPerson, isBlocking, isFollowing, setRelation, socialOf } from '../world/social'

function person(call: Call, id: unknown = call.params.userId) {
  const found = findPerson(call, id)
  if (!found) throw new Refusal(404, { zh: '这位娃友不存在', en: 'This user does not exist' })
  return found
}

/** The caller's relation to somebody else. */
function relationTo(call: Call, id: unknown) {
  const target = person(call, id)
  if (target === call.user)
    throw new Refusal(400, { zh: '不能对自己这样做', en: 'You cannot do this to yourself' })
  return { userId: call.user.id, targetId: target.id }
}

function rowOf(call: Call, userId: number, doll?: Agent): RelationListItem {
  const { nickname, avatar } = findPerson(call, userId) ?? {}
  const original = doll && {
    oriAgentId: doll.agentId,
    oriAgentName: doll.agentName,
    oriAgentLogo: doll.agentLogo,
  }
  return { userId, nickname, avatar, ...original }
}

/** The adopted copies, followed by a sample adopter for each doll whose count goes back further. */
function adoptionsOf(call: Call) {
  const copies = allAgents(call).filter(doll => doll.oriId && !isFosterCopy(doll))
  const earlier = allAgents(call)
    .filter(
      ({ agentId, adoptCnt }) => (adoptCnt ?? 0) > copies.filter(({ oriId }) => oriId === agentId).length,
    )
    .map(({ agentId, userId, createdAt }) => ({
      agentId: `earlier-${agentId}`,
      oriId: agentId,
      userId: 1002 + ((userId - 1001 + (Number(agentId) % 10)) % 12), // never the owner
      createdAt,
    }))
  return [...copies, ...earlier]
}

function relationsOf(call: Call) {
  const { id } = person(call)
  const { follows } = socialOf(call)
  const ownDoll = (agentId: string | null) => {
    const doll = findAgent(call, agentId)
    return doll?.userId === id ? doll : undefined
  }
  return {
    follow: follows.filter(({ userId }) => userId === id).map(({ targetId }) => rowOf(call, targetId)),
    fans: follows.filter(({ targetId }) => targetId === id).map(({ userId }) => rowOf(call, userId)),
    adopt: adoptionsOf(call).flatMap(({ agentId, userId, oriId, createdAt }) => {
      const doll = ownDoll(oriId)
      return doll ? { ...rowOf(call, userId, doll), agentId, companionDays: daysSince(createdAt) } : []
    }),
    foster: activeFosterings(call).flatMap(({ agentId, userId, copyId, since }) => {
      const doll = ownDoll(agentId)
      return doll
        ? { ...rowOf(call, userId, doll), copyAgentId: copyId, companionDays: daysSince(since) }
        : []
    }),
  }
}

/** The world's calls about people: profiles, relations and reports. */
export function people(service: Service) {
  service.on('GET /agent/word/userInfo/{userId}', call => {
    const { id, nickname, avatar, backgroundUrl, createDate } = person(call)
    const { fans, follow, adopt, foster } = relationsOf(call)
    return {
      userId: id,
      nickname,
      avatar,
      backgroundUrl,
      createDate,
      fansCnt: fans.length,
      followCnt: follow.length,
      adoptCnt: adopt.length,
      fosterCnt: foster.length,
      isFollow: isFollowing(call, call.user.id, id),
      isBlocked: isBlocking(call, call.user.id, id),
    }
  })
  service.on('GET /agent/word/userAgent/{userId}', call => {
    const { id, nickname, avatar } = person(call)
    const dolls = allAgents(call)
      .filter(({ userId, publishStatus }) => userId === id && publishStatus === 1)
      .map(({ agentId, agentName, agentLogo, systemPrompt, adoptCnt, createdAt }) => ({
        agentId,
        agentName,
        agentLogo,
        systemPrompt,
        adoptCnt,
        createdAt,
        nickname,
        avatar,
      }))
    return pageOf(dolls, call.query)
  })

  service.on('GET /agent/word/followList/{userId}', call => pageOf(relationsOf(call).follow, call.query))
  service.on('GET /agent/word/fansList/{userId}', call => pageOf(relationsOf(call).fans, call.query))
  service.on('GET /agent/word/adoptUsers/{userId}', call => pageOf(relationsOf(call).adopt, call.query))
  service.on('GET /agent/word/fosterUsers/{userId}', call => pageOf(relationsOf(call).foster, call.query))

  service.on('POST /agent/word/follow', call => {
    const relation = relationTo(call, call.body.targetUserId)
    const follows = call.body.flag === '1'
    if (follows && isBlocking(call, relation.userId, relation.targetId))
      throw new Refusal(400, { zh: '先取消屏蔽，才能关注 TA', en: 'Unblock this user to follow them' })
    if (follows && !isFollowing(call, relation.userId, relation.targetId))
      sendMessage(call, relation.targetId, followMessage(call.user))
    setRelation(call, 'follows', relation, follows)
  })
  service.on('POST /agent/word/block', call => {
    const relation = relationTo(call, call.body.targetUserId)
    setRelation(call, 'blocks', relation, call.body.flag === '1')
    if (call.body.flag === '1') setRelation(call, 'follows', relation, false)
  })
  service.on('POST /agent/word/user/report', call => {
    socialOf(call).reports.push({ ...relationTo(call, call.body.id), message: call.body.message })
  })
}
