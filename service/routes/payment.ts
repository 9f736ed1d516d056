import type { PrepayGoods } from '../../src/api/modules/payment'
import { dollGoods } from '../avatar/drafts'
import { prepayGoods } from '../payment/goods'
import {
  alipayOrderString,
  checkOrder,
  createOrder,
  verifyAppleTransaction,
  wechatPrepay,
} from '../payment/orders'
import type { Service } from '../service'
import type { UserScope } from '../state'

const goodsOf = (scope: UserScope, goods: PrepayGoods) =>
  goods.bizType === 'OC' ? dollGoods(scope, goods.orderId) : prepayGoods(goods)

export function payment(service: Service) {
  service.on('POST /payment/wx/prepay', call =>
    wechatPrepay(createOrder(call, 'WX', goodsOf(call, call.body), call.body.amount)),
  )
  service.on('POST /payment/alipay/app/prepay', call => {
    const orderId = createOrder(call, 'ALI', goodsOf(call, call.body), call.body.amount)
    return { orderId, orderStr: alipayOrderString(orderId) }
  })
  service.on('POST /payment/wx/order/{orderId}/status', call => checkOrder(call, 'WX', call.params.orderId))
  service.on('POST /payment/alipay/order/{orderId}/status', call =>
    checkOrder(call, 'ALI', call.params.orderId),
  )
  service.on('POST /payment/apple/verify', call => ({
    granted: verifyAppleTransaction(call, call.body.transactionId),
  }))
}
