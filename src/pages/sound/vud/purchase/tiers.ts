/**
 * Combines a fixed table of products and text keys with a price in cents, so that the offer and
 * the order take their figures from the same object.
 */
export type TierKey = 'pro' | 'std'

const defaultProCents = 8800

/** `name` and what follows it are keys of texts. */
const tiers = {
  pro: {
    productId: 'com.vesmoro.waveyoun',
    bizType: 'WAVEYOUN',
    name: 'sound.purchasePage.pro',
    unlock: 'sound.purchasePage.unlockPro',
    reCount: 'sound.purchasePage.sixAttempts',
    mixDesc: 'sound.purchasePage.upToFourVoiceMix',
    save: 'sound.purchasePage.unlimited',
  },
  std: {
    productId: 'com.vesmoro.waveyoun1',
    bizType: 'WAVEYOUN1',
    name: 'sound.purchasePage.standard',
    unlock: 'sound.purchasePage.unlockStandard',
    reCount: 'sound.purchasePage.oneAttempt',
    mixDesc: 'sound.purchasePage.upToThreeVoiceMix',
    save: 'sound.purchasePage.threeSlots',
  },
} as const

/** Only the professional tier's price comes from the service. */
export function tierConfig(key: TierKey, proCents = defaultProCents) {
  const cents = key === 'pro' ? proCents : 1990
  const amount = (cents / 100).toFixed(2)
  // `Number` drops the trailing zeros that `amount` keeps: 8800 cents give the amount "88.00" and
  // the price "¥88", 1990 cents give "19.90" and "¥19.9".
  return { ...tiers[key], cents, amount, price: `¥${Number(amount)}` }
}
