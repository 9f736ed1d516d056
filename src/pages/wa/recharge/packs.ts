import type { TileProduct } from '@/api/modules/wa'
import { t } from '@/texts'
import { formatCount } from '@/utils/format/numbers'

export interface TilePack {
  productId: string
  /** Whole yuan, as shown. */
  price: number
  /** As charged. */
  cents: number
  tiles: number
  bonus: number
}

export function toPack({ productId, priceCents, tiles, bonus }: TileProduct): TilePack {
  const cents = Number(priceCents) || 0
  return {
    productId,
    price: Math.round(cents / 100),
    cents,
    tiles: Number(tiles) || 0,
    bonus: Number(bonus) || 0,
  }
}

const tilesPerYuan = 1800
const bonusByPrice = { 6: 0, 30: 1800, 68: 5400, 128: 14_400, 328: 50_400, 648: 126_000 }

/** On sale until the service sends its packs, and whenever it sends none. */
export const rechargeTiers = Object.entries(bonusByPrice).map(([yuan, bonus]) =>
  toPack({
    productId: `com.qelt.vesmoro.wa${yuan.padStart(3, '0')}`,
    priceCents: Number(yuan) * 100,
    tiles: Number(yuan) * tilesPerYuan,
    bonus,
  }),
)

/** "1.4万" in the languages that count in ten thousands, else "14,400". */
export function formatBonus(bonus: number): string {
  const unit = t('wa.tenThousand')
  if (!unit || bonus < 10_000) return formatCount(bonus)
  return (bonus / 10_000).toFixed(bonus % 10_000 ? 1 : 0) + unit
}
