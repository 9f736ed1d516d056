export type PayChannelKey = 'WX' | 'ALI' | 'APPLE'
/** The channels that pay an order in another app. */
export type WalletChannel = Exclude<PayChannelKey, 'APPLE'>

/** What a prepay order buys: a tile pack, a professional or standard voice slot, or a custom doll. */
export type PrepayGoods =
  | { bizType: 'WATILE'; productId: string }
  | { bizType: 'WAVEYOUN' | 'WAVEYOUN1' }
  | { bizType: 'OC'; orderId: string }

type WechatField = 'appId' | 'nonceStr' | 'partnerId' | 'prepayId' | 'timeStamp' | 'sign'
/** The fields may also come in lower case. */
export type WechatPrepay = { orderId?: string } & Partial<
  Record<WechatField | Lowercase<WechatField> | 'packageValue' | 'package', string | number>
>

/** Any other text means that the order is not settled yet. */
export type PayOrderStatus = 'SUCCESS' | 'FAIL' | 'CLOSED' | 'PAY_AMOUNT_MISMATCH' | (string & {})
