/*
 * Gives users their invite codes and lists the friends they invited. A code is computed from the
 * user's id and not stored, so findInviter compares it with the code of each user. The list joins
 * the accounts found through the shared inviters map with fixed earlier records.
 */
import type { InviteRecord } from '../../src/api/modules/invite'
import { dateTimeAgo } from '../dates'
import { identityStatus } from './identity'
import type { Call } from '../service'
import { sampleUserId, slice, userSlice, type User, type UserScope } from '../state'

/**
 * Four digits are a minimum: id 7 gives QVWA0007, id 12345 gives QVWA12345.
 */
export const inviteCodeOf = ({ id }: User) => `QVWA${String(id).padStart(4, '0')}`

export const findInviter = ({ state }: Pick<Call, 'state'>, code: string) =>
  state.users.find(user => inviteCodeOf(user) === code)

/**
 * Keyed by the invited user, so each has at most one inviter.
 */
export const invitationsOf = slice(() => ({
  /** The inviter's id by the invited user's. */
  inviters: new Map<number, number>(),
}))

/** Invited friends who have no account in this service. */
const earlierInvitesOf = userSlice(({ id }): { records: InviteRecord[] } => ({
  records: (id === sampleUserId ? ['青柠', 'Mori', '', '白露', '小鹿'] : []).map((nickname, index) => ({
    nickname,
    registerTime: dateTimeAgo(24 * (2 + 9 * index)),
    status: [0, 1, 2, 1, 1][index],
  })),
}))

/** The newest first. A friend counts once their identity is verified. */
export function invitedFriends(scope: UserScope): InviteRecord[] {
  const { state, user } = scope
  const accounts = state.users
    .filter(({ id }) => invitationsOf(scope).inviters.get(id) === user.id)
    .map(friend => ({
      nickname: friend.nickname,
      registerTime: friend.createDate,
      status: identityStatus({ state, user: friend }).verified ? 1 : 0,
    }))
  return [...accounts.reverse(), ...earlierInvitesOf(scope).records]
}
