import type { Call } from '../service'
import { sampleFriendId, sampleUserId, slice } from '../state'

type Scope = Pick<Call, 'state'>

/** `userId` follows or blocks `targetId`. */
export interface Relation {
  userId: number
  targetId: number
}

/** The sample people are those who exist before anybody signs up. */
const lastSamplePersonId = 1013

export const socialOf = slice(({ users }) => {
  const people = users.map(({ id }) => id).filter(id => id >= sampleUserId && id <= lastSamplePersonId)
  // Everybody follows about a third of the others; the sample user does not follow the second account yet.
  const follows: Relation[] = people.flatMap(userId =>
    people
      .filter(targetId => targetId !== userId && (2 * userId + targetId) % 3 === 2)
      .map(targetId => ({ userId, targetId })),
  )
  return {
    follows: follows.filter(({ userId, targetId }) => userId !== sampleUserId || targetId !== sampleFriendId),
    blocks: [] as Relation[],
    reports: [] as (Relation & { message: string })[],
  }
})

const includes = (relations: Relation[], userId: number, targetId: number) =>
  relations.some(relation => relation.userId === userId && relation.targetId === targetId)

export const isFollowing = (scope: Scope, userId: number, targetId: number) =>
  includes(socialOf(scope).follows, userId, targetId)

export const isBlocking = (scope: Scope, userId: number, targetId: number) =>
  includes(socialOf(scope).blocks, userId, targetId)

/** Starts or ends a relation; the latest one comes first. */
export function setRelation(scope: Scope, kind: 'follows' | 'blocks', relation: Relation, exists: boolean) {
  const others = socialOf(scope)[kind].filter(other => !includes([other], relation.userId, relation.targetId))
  socialOf(scope)[kind] = exists ? [relation, ...others] : others
}

export const findPerson = ({ state }: Scope, id: unknown) =>
  state.users.find(user => String(user.id) === String(id))
