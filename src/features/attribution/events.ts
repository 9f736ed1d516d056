/** What each event of the app tells which channel. A channel that fails does not stop the others. */
import {
  analyseJuliangDeeplink,
  logJuliangPurchase,
  logJuliangRegister,
  runJuliangAttribution,
  setJuliangUserId,
  startJuliangConvert,
  type PurchaseDetails,
  type RegisterMethod,
} from './juliang-convert'
import { initTencentAction, logTencentAction, runTencentAttribution } from './tencent-action'
import { runXhsAttribution } from './xhs-attribution'

export { analyseJuliangDeeplink as linkOpened, startJuliangConvert as termsAccepted }

/** Called 800 ms after the launch, with the link that started the app. */
export function launched(link: string) {
  if (startJuliangConvert()) {
    analyseJuliangDeeplink(link)
    void runJuliangAttribution({ noAuth: true })
  }
  setTimeout(() => {
    void runXhsAttribution({ noAuth: true })
    initTencentAction()
    logTencentAction('START_APP')
    void runTencentAttribution({ noAuth: true })
  }, 700)
}

export function signedIn() {
  setJuliangUserId()
  void runXhsAttribution({ force: true })
  void runTencentAttribution({ force: true })
  void runJuliangAttribution()
}

export function registered(method: RegisterMethod) {
  logTencentAction('REGISTER')
  logJuliangRegister(method)
}

export function purchased(amount: number, orderId: string, details: PurchaseDetails) {
  const cents = Math.round(amount)
  const id = orderId.trim()
  if (!(cents > 0) || !id) return console.warn('[attribution] a purchase without amount or order is dropped')
  logTencentAction('PURCHASE', { value: cents, outer_action_id: id })
  logJuliangPurchase(cents, id, details)
}
