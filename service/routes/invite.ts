import { findInviter, invitationsOf, inviteCodeOf, invitedFriends } from '../account/invitations'
import { pageOf } from '../paging'
import { Refusal, type Call, type Service } from '../service'
import { linkTo } from './share'

const tiers = [
  { threshold: 1, rewardDesc: '每日聊天额度永久提升' },
  { threshold: 5, rewardDesc: '1 次自定义音色' },
  { threshold: 10, rewardDesc: '3 个月 Quenvale Plus' },
  { threshold: 30, rewardDesc: '12 个月 Quenvale Plus' },
]

/** The oldest first. */
const validFriends = (call: Call) =>
  invitedFriends(call)
    .filter(({ status }) => status === 1)
    .reverse()

export function invite(service: Service) {
  service.on('GET /invite/info', call => {
    const inviteCode = inviteCodeOf(call.user)
    const validCount = validFriends(call).length
    return {
      inviteCode,
      inviteLink: linkTo(call, 'pages/auth/login/index', { inviteCode }).url,
      validCount,
      totalCount: invitedFriends(call).length,
      tiers: tiers.map(tier => ({ ...tier, reached: validCount >= tier.threshold })),
      hasInviter: invitationsOf(call).inviters.has(call.user.id),
    }
  })
  service.on('GET /invite/rewards', call =>
    tiers.flatMap(({ threshold, rewardDesc }) => {
      const friend = validFriends(call).at(threshold - 1)
      return friend ? { tier: threshold, rewardDesc, grantTime: friend.registerTime, status: 1 } : []
    }),
  )
  service.on('GET /invite/records', call => pageOf(invitedFriends(call), call.query))
  service.on('POST /invite/fillCode', call => {
    const { inviters } = invitationsOf(call)
    const inviter = findInviter(call, call.body.inviteCode)
    if (inviters.has(call.user.id))
      throw new Refusal(400, { zh: '你已填写过邀请码', en: 'You have already entered an invite code' })
    if (!inviter) throw new Refusal(404, { zh: '邀请码不存在', en: 'This invite code does not exist' })
    if (inviter === call.user)
      throw new Refusal(400, { zh: '不能填写自己的邀请码', en: 'You cannot use your own invite code' })
    inviters.set(call.user.id, inviter.id)
  })
}
