/*
 * Decides whether somebody counts as a member; one sign in either record is enough, be it a flag,
 * a status or an expiry still ahead.
 */
import type { MemberInfo } from '@/api/modules/member'
import { userStore } from '@/store/user'
import { parseTime } from '@/utils/format/time'
import { isOn } from '@/utils/format/values'

const memberFlags = ['member', 'isMember', 'plusMember', 'isPlusMember', 'isPlus', 'plus']

/**
 * The status is compared in lower case, and a missing expiry counts as 0, long past.
 */
const showsMembership = (record: Record<string, unknown>): boolean =>
  memberFlags.some(flag => isOn(record[flag])) ||
  ['active', 'valid', 'plus'].includes(String(record.memberStatus).toLowerCase()) ||
  (parseTime(record.expireTime) ?? 0) > Date.now()

/** Whether the member record, or else the signed-in user's record, shows a membership. */
export const isPlusMember = (info?: MemberInfo | null): boolean =>
  showsMembership({ ...info }) || showsMembership(userStore.state.userInfo)
