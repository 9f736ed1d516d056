import { nativePlugin } from './host'

interface TencentActionPlugin {
  isAvailable(): boolean
  logAction(action: string, parameters: Record<string, unknown>): void
}

interface JuliangConvertPlugin {
  isAvailable(): boolean
  logPurchase(
    contentType: string,
    contentName: string,
    contentId: string,
    contentNumber: number,
    paymentChannel: string,
    currency: string,
    success: boolean,
    amountCents: number,
  ): void
}

/** Reports to an attribution SDK if the host has it. A report never affects the purchase. */
function logPurchase<Sdk extends { isAvailable(): boolean }>(
  name: string,
  cents: number,
  orderId: string,
  log: (sdk: Sdk) => void,
) {
  const sdk = nativePlugin<Sdk>(name)
  try {
    if (cents > 0 && orderId && sdk?.isAvailable()) log(sdk)
  } catch (error) {
    console.warn(`[advertising] ${name} failed`, error)
  }
}

export const logTencentPurchase = (cents: number, orderId: string) =>
  logPurchase<TencentActionPlugin>('vesmoroTencentAction', cents, orderId, sdk =>
    sdk.logAction('PURCHASE', { value: cents, outer_action_id: orderId }),
  )

export const logJuliangPurchase = (
  cents: number,
  orderId: string,
  { contentType, paymentChannel }: { contentType: string; paymentChannel: string },
) =>
  logPurchase<JuliangConvertPlugin>('vesmoroJuliangConvert', cents, orderId, sdk =>
    sdk.logPurchase(contentType, '', orderId, 1, paymentChannel, 'CNY', true, cents),
  )
