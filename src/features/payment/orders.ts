import { api } from '@/api'
import { isMissing } from '@/api/errors'
import type { MemberPlanType } from '@/api/modules/member'
import type { PrepayGoods, WalletChannel, WechatPrepay } from '@/api/modules/payment'
import type { WalletRequest } from '@/platform/wallet'

/** An order of the service, and what the payment app needs to pay it. */
export interface PayOrder {
  orderId: string
  request: WalletRequest
}

function alipayOrder(orderId?: string, orderInfo?: string): PayOrder {
  if (!orderId || !orderInfo) throw new Error('incomplete Alipay order')
  return { orderId, request: { provider: 'alipay', orderInfo } }
}

function wechatOrder(orderId: string | undefined, prepay: WechatPrepay = {}): PayOrder {
  if (!orderId) throw new Error('incomplete WeChat order')
  const orderInfo = {
    appid: String(prepay.appId || prepay.appid || ''),
    noncestr: String(prepay.nonceStr || prepay.noncestr || ''),
    package: String(prepay.packageValue || prepay.package || 'Sign=WXPay'),
    partnerid: String(prepay.partnerId || prepay.partnerid || ''),
    prepayid: String(prepay.prepayId || prepay.prepayid || ''),
    timestamp: String(prepay.timeStamp || prepay.timestamp || ''),
    sign: String(prepay.sign || ''),
  }
  return { orderId, request: { provider: 'wxpay', orderInfo } }
}

export async function createMemberOrder(channel: WalletChannel, planType: MemberPlanType) {
  const { data } = await api.member.createOrder(planType, channel)
  return channel === 'ALI'
    ? alipayOrder(data.orderId, data.alipayOrderStr)
    : wechatOrder(data.orderId || data.payment?.orderId, data.payment)
}

/** Orders anything but a membership. `amount` is in cents; `desc` replaces WeChat's stamped subject. */
export async function createPrepayOrder(
  channel: WalletChannel,
  { subject, desc, ...goods }: PrepayGoods & { amount: number; subject: string; desc?: string },
) {
  if (channel === 'ALI') {
    const { data } = await api.soundReproduction.alipayAppPrepay({ ...goods, subject })
    return alipayOrder(data.orderId, data.orderStr)
  }
  desc ??= `${subject}-${Date.now()}`
  const { data } = await api.soundReproduction.prepay({ ...goods, payType: 'APP', openId: '', desc })
  return wechatOrder(data.orderId, data)
}

export type OrderOutcome = 'paid' | 'failed' | 'open'

export async function fetchOrderOutcome(
  provider: WalletRequest['provider'],
  orderId: string,
): Promise<OrderOutcome> {
  const { alipayOrderStatus, prepayStatus } = api.soundReproduction
  try {
    const { data } = await (provider === 'alipay' ? alipayOrderStatus : prepayStatus)(orderId)
    if (data === 'SUCCESS') return 'paid'
    return ['FAIL', 'CLOSED', 'PAY_AMOUNT_MISMATCH'].includes(data) ? 'failed' : 'open'
  } catch (error) {
    if (isMissing(error)) return 'open' // perhaps only for now
    throw error
  }
}
