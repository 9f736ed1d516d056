import { randomUUID } from 'node:crypto'
import type { PayOrderStatus, WalletChannel, WechatPrepay } from '../../src/api/modules/payment'
import { identityStatus } from '../account/identity'
import { Refusal } from '../service'
import { userSlice, type UserScope } from '../state'
import { appleGoods, type Goods } from './goods'

interface Order {
  channel: WalletChannel
  goods: Goods
  outcome: PayOrderStatus
  checks: number
}

/** A test ends the next order otherwise: `ordersOf(service).nextOutcomes.push('CLOSED')`. */
export const ordersOf = userSlice(() => ({
  orders: new Map<string, Order>(),
  nextOutcomes: [] as PayOrderStatus[],
  appleTransactions: new Set<string>(),
}))

const openChecks = 2

/** Returns the id of a new order. `cents` is what the app asks to be charged, if it names an amount. */
export function createOrder(scope: UserScope, channel: WalletChannel, goods?: Goods, cents = goods?.cents) {
  const { paymentBlockReason } = identityStatus(scope)
  if (paymentBlockReason === 'GUARDIAN_CONSENT')
    throw new Refusal(55003, { zh: '需监护人同意后才能付费', en: 'Guardian consent required' })
  if (paymentBlockReason)
    throw new Refusal(50053, { zh: '请先完成实名认证', en: 'Verify your identity first' })
  if (!goods) throw new Refusal(400, { zh: '该商品暂未开放', en: 'This is not on sale yet' })
  const { orders, nextOutcomes } = ordersOf(scope)
  const outcome = nextOutcomes.shift() ?? (goods.cents === cents ? 'SUCCESS' : 'PAY_AMOUNT_MISMATCH')
  const orderId = randomUUID()
  orders.set(orderId, { channel, goods, outcome, checks: 0 })
  return orderId
}

/** An order stays open for two checks; the third settles it and grants the goods. */
export function checkOrder(scope: UserScope, channel: WalletChannel, orderId: string): PayOrderStatus {
  const order = ordersOf(scope).orders.get(orderId)
  if (order?.channel !== channel)
    throw new Refusal(404, { zh: '订单不存在', en: 'This order does not exist' })
  if (++order.checks <= openChecks) return 'NOTPAY'
  if (order.checks === openChecks + 1 && order.outcome === 'SUCCESS') order.goods.grant(scope, channel)
  return order.outcome
}

/** The local phone's transaction ids are "<product>:<serial>". A transaction is granted only once. */
export function verifyAppleTransaction(scope: UserScope, transactionId: string): boolean {
  const goods = appleGoods(transactionId.split(':')[0])
  if (!goods) return false
  const { appleTransactions } = ordersOf(scope)
  if (!appleTransactions.has(transactionId)) goods.grant(scope, 'APPLE')
  appleTransactions.add(transactionId)
  return true
}

export const wechatPrepay = (orderId: string): WechatPrepay => ({
  orderId,
  appId: 'simulated',
  nonceStr: randomUUID(),
  packageValue: 'Sign=WXPay',
  partnerId: 'simulated',
  prepayId: orderId,
  timeStamp: Math.floor(Date.now() / 1000),
  sign: 'simulated',
})

export const alipayOrderString = (orderId: string) => `out_trade_no=${orderId}&sign=simulated`
