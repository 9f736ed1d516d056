import type { AppleIapChannel, AppleTransaction, WalletPlugin } from '../../../../src/platform/wallet'
import { inBackground, type Facility } from '../phone'

interface OpenTransaction extends AppleTransaction {
  /** When it is paid: a parent takes a minute to approve. */
  paidAt: number
}

/** Open Apple transactions outlive a reload, as they outlive a restart on a phone. */
const storageKey = 'localPhone.appleTransactions'
const openTransactions = (): OpenTransaction[] => JSON.parse(localStorage.getItem(storageKey) ?? '[]')
const keepOpen = (transactions: OpenTransaction[]) =>
  localStorage.setItem(storageKey, JSON.stringify(transactions))

/** WeChat Pay and Alipay, and on an iPhone Apple's in-app purchase. No money moves. */
const wallet: Facility = ({ model, prompt, text }) => {
  const pay = () => text('支付', '付款', 'Pay', '支払う', '결제', 'Оплатить')

  const apple: AppleIapChannel = {
    id: 'appleiap',
    requestProducts: async productIds => productIds,
    async requestPayment(order) {
      const answer = await prompt({
        name: 'wallet.apple',
        details: order,
        title: `App Store\n${order.productid}`,
        choices: {
          pay: pay(),
          fail: text('支付失败', '付款失敗', 'Payment fails', '支払いに失敗', '결제 실패', 'Сбой оплаты'),
          wait: text(
            '稍后由家长批准',
            '稍後由家長核准',
            'A parent approves it later',
            'あとで保護者が承認',
            '나중에 보호자가 승인',
            'Родитель одобрит позже',
          ),
        },
      })
      if (answer === 'cancel' || answer === 'fail')
        throw Object.assign(new Error('not paid'), { code: answer === 'cancel' ? 2 : 0 })
      // The local service reads the product from the id.
      const transaction = {
        transactionIdentifier: `${order.productid}:${Math.random().toString(36).slice(2)}`,
        paidAt: Date.now() + (answer === 'wait' ? 60_000 : 0),
      }
      keepOpen([...openTransactions(), transaction])
      if (answer === 'wait') throw Object.assign(new Error('waits for a parent'), { code: 'deferred' })
      return transaction
    },
    restoreCompletedTransactions: async () => openTransactions().filter(({ paidAt }) => paidAt <= Date.now()),
    finishTransaction: async ({ transactionIdentifier }) =>
      keepOpen(openTransactions().filter(open => open.transactionIdentifier !== transactionIdentifier)),
  }

  const plugin: WalletPlugin = {
    getChannels: async () => [{ id: 'wxpay' }, { id: 'alipay' }, ...(model === 'iphone' ? [apple] : [])],
    async requestPayment(request) {
      const answer = await inBackground(
        prompt({
          name: 'wallet.pay',
          details: request,
          title: request.provider === 'wxpay' ? 'WeChat Pay' : 'Alipay',
          choices: {
            pay: pay(),
            leave: text(
              '支付后不带结果返回',
              '付款後不帶結果返回',
              'Pay and return without a result',
              '支払って結果なしで戻る',
              '결제 후 결과 없이 돌아가기',
              'Оплатить и вернуться без результата',
            ),
            fail: text(
              '支付结果处理中',
              '付款結果處理中',
              'The result is being processed',
              '結果は処理中',
              '결과 처리 중',
              'Результат обрабатывается',
            ),
          },
        }),
      )
      if (answer === 'cancel') throw new Error('cancelled by the user')
      if (answer === 'leave') await new Promise(() => {})
      if (answer === 'fail') throw new Error('being processed')
    },
  }
  return { plugins: { wallet: plugin } }
}
export default wallet
