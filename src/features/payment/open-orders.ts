import { effectScope, onScopeDispose } from 'vue'
import { isSettled } from '@/api/errors'
import { attribution } from '@/features/attribution'
import type { PurchaseDetails } from '@/features/attribution/juliang-convert'
import { onAppEvent } from '@/shell/events'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { usePolling } from '@/utils/async/polling'
import { createLedger } from './ledger'
import { fetchOrderOutcome, type OrderOutcome, type PayOrder } from './orders'

/** What is sold, as the attribution services call it. They are not told of dolls. */
export type Goods = PurchaseDetails['contentType'] | 'doll'

const successTexts: Record<Goods, string> = {
  member: 'member.paymentSuccess',
  wa_recharge: 'wa.rechargeSuccess',
  voice_clone: 'purchase.paySuccess',
  doll: 'avatarPaySuccess.title',
}

export interface Sale {
  goods: Goods
  /** Which plan, tile pack, voice slot or doll. */
  item: string
  cents: number
}

interface OpenOrder extends Sale {
  id: string
  buyer: string
  provider: PayOrder['request']['provider']
  /** If the order is still unpaid then, it is given up. */
  endsAt: number
}

const lifetime = 24 * 3600 * 1000
const orders = createLedger<OpenOrder>('openOrders')

/** A page that sells something. */
interface Seller {
  goods: Goods
  /** Some of these goods were paid, perhaps by an order of an earlier page. Returns true if the page tells the user. */
  onPaid: (item: string) => unknown
  /** Called after each check of an order; "unknown" when the check has failed. */
  onChecked: (orderId: string, outcome: OrderOutcome | 'unknown') => void
}
const sellers = new Set<Seller>()

export function useSeller(seller: Seller) {
  sellers.add(seller)
  onScopeDispose(() => sellers.delete(seller))
}

/** Tells the user, the open pages and the attribution services of a confirmed payment. */
export function announcePaid(
  { goods, item, cents }: Sale,
  id: string,
  paymentChannel: PurchaseDetails['paymentChannel'],
) {
  if (goods !== 'doll')
    attribution(report => report.purchased(cents, id, { contentType: goods, paymentChannel }))
  const replies = [...sellers].filter(seller => seller.goods === goods).map(({ onPaid }) => onPaid(item))
  if (!replies.includes(true)) showToast(t(successTexts[goods]), { icon: 'success' })
}

function reportCheck({ id }: OpenOrder, outcome: OrderOutcome | 'unknown') {
  for (const { onChecked } of sellers) onChecked(id, outcome)
}

/** Rejects when the service gives no answer; the order is then kept. */
async function checkOrder(order: OpenOrder): Promise<OrderOutcome> {
  const reply = await fetchOrderOutcome(order.provider, order.id)
  const outcome = reply === 'open' && Date.now() >= order.endsAt ? 'failed' : reply
  if (!orders.isOwn(order)) return outcome // the buyer has signed out, and is told after the next login
  if (outcome !== 'open' && !orders.remove(order)) return outcome // another check was faster
  reportCheck(order, outcome)
  if (outcome === 'paid') announcePaid(order, order.id, 'wechat') // also for Alipay
  return outcome
}

const interval = 3000
let checkingSince = 0

const poll = effectScope(true).run(() =>
  usePolling(
    () =>
      Promise.all(orders.own().map(order => checkOrder(order).catch(() => reportCheck(order, 'unknown')))),
    {
      interval,
      onData() {
        // Every 3 seconds during the first minute, then ever more seldom.
        if (orders.own().length) poll.start(Math.max(interval, (Date.now() - checkingSince) / 20))
        else poll.stop()
      },
    },
  ),
)!

/** Asks for the user's open orders until they are settled or the app goes to the background. */
export function checkOpenOrders(delay = 0) {
  checkingSince = Date.now()
  if (orders.own().length) poll.start(delay)
}

/** A payment app's result may lag a little behind the return to this app. */
export const checkOrdersOnReturn = () => checkOpenOrders(600)

/** Called once, after the first screen. */
export function watchOpenOrders() {
  onAppEvent('app:show', checkOrdersOnReturn)
  onAppEvent('app:hide', poll.stop)
  onAppEvent('user-login', () => checkOpenOrders())
  checkOpenOrders()
}

/** Call it before the payment app opens: the system may end this app meanwhile. */
export function keepOrder(sale: Sale, { orderId, request }: PayOrder) {
  const buyer = userStore.storageId()
  const { provider } = request
  const order = { ...sale, id: orderId, buyer, provider, endsAt: Date.now() + lifetime }
  orders.put(order)
  return order
}

/** The payment app says that nothing was paid. The service is asked once more, and its answer counts. */
export function giveUpOrder(order: OpenOrder) {
  if (orders.remove(order)) orders.put({ ...order, endsAt: 0 })
  checkOpenOrders()
}

export const isOpen = ({ id }: OpenOrder) => orders.own().some(order => order.id === id)

/** Asks for the user's open orders of one thing. True when one of them may still turn out to be paid. */
export async function checkEarlierOrders({ goods, item }: Sale): Promise<boolean> {
  const earlier = orders.own().filter(order => order.goods === goods && order.item === item)
  const checks = earlier.map(order =>
    checkOrder(order).catch((error: unknown) => {
      if (isSettled(error)) throw error
      return 'open'
    }),
  )
  return (await Promise.all(checks)).includes('open')
}
