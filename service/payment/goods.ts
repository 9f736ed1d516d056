import type { PayChannelKey, PrepayGoods } from '../../src/api/modules/payment'
import type { TileProduct } from '../../src/api/modules/wa'
import { moveTiles } from '../chat/allowance'
import type { UserScope } from '../state'
import { addSlot } from '../voices/slots'
import { grantMembership, plans } from './membership'

export const tilePacks: TileProduct[] = [
  [6, 0],
  [30, 1800],
  [68, 5400],
  [128, 14400],
  [328, 50400],
  [648, 126000],
].map(([yuan, bonus]) => ({
  productId: `com.qelt.vesmoro.wa${String(yuan).padStart(3, '0')}`,
  priceCents: yuan * 100,
  tiles: yuan * 1800,
  bonus,
}))

export const voiceSlotCents = { WAVEYOUN: 8800, WAVEYOUN1: 1990 }

export interface Goods {
  cents: number
  grant(scope: UserScope, payChannel: PayChannelKey): void
}

export function planGoods(planType: string): Goods | undefined {
  const plan = plans.find(plan => plan.planType === planType && plan.available !== false)
  return plan && { cents: plan.priceCents, grant: scope => grantMembership(scope, plan.durationMonths) }
}

export function prepayGoods(goods: Exclude<PrepayGoods, { bizType: 'OC' }>): Goods | undefined {
  switch (goods.bizType) {
    case 'WATILE': {
      const pack = tilePacks.find(({ productId }) => productId === goods.productId)
      return (
        pack && {
          cents: pack.priceCents,
          grant: (scope, payChannel) =>
            moveTiles(scope, { type: 'RECHARGE', amount: pack.tiles + pack.bonus, payChannel }),
        }
      )
    }
    case 'WAVEYOUN':
    case 'WAVEYOUN1':
      return {
        cents: voiceSlotCents[goods.bizType],
        grant: scope => addSlot(scope, goods.bizType),
      }
  }
}

/** An Apple product identifier ends in the plan type or the voice slot's business type, or names a pack. */
export function appleGoods(productId: string): Goods | undefined {
  const ending = productId.split('.').at(-1)!.toUpperCase()
  if (ending === 'WAVEYOUN' || ending === 'WAVEYOUN1') return prepayGoods({ bizType: ending })
  return planGoods(ending) ?? prepayGoods({ bizType: 'WATILE', productId })
}
