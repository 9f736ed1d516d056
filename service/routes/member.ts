import { allowanceOf } from '../chat/allowance'
import { dateTimeOf } from '../dates'
import { planGoods } from '../payment/goods'
import {
  benefitsOf,
  isMember,
  memberBenefits,
  membershipOf,
  normalBenefits,
  plans,
} from '../payment/membership'
import { alipayOrderString, createOrder, wechatPrepay } from '../payment/orders'
import type { Service } from '../service'

export function member(service: Service) {
  service.on('GET /member/plans', () => plans)
  service.on('GET /member/info', call => {
    const { used, pictures } = allowanceOf(call)
    return {
      member: isMember(call),
      expireTime: isMember(call) ? dateTimeOf(membershipOf(call).until) : null,
      normalBenefits,
      memberBenefits,
      currentBenefits: benefitsOf(call),
      todayUsage: { dailyChatCharUsed: used, dailyImageUsed: pictures },
    }
  })
  service.on('GET /member/usage', call => {
    const { limit, used } = allowanceOf(call)
    return { dailyChatCharLimit: limit, dailyChatCharUsed: used }
  })
  service.on('POST /member/orders', call => {
    const { planType, payChannel } = call.body
    const orderId = createOrder(call, payChannel, planGoods(planType))
    return payChannel === 'ALI'
      ? { orderId, alipayOrderStr: alipayOrderString(orderId) }
      : { orderId, payment: wechatPrepay(orderId) }
  })
}
