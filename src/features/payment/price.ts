/** Cents as yuan: "30", "19.90". */
export const formatYuan = (cents: number): string => (cents / 100).toFixed(cents % 100 ? 2 : 0)

/** Cents as a price with the wide currency sign: "￥46.80". */
export const formatPrice = (cents: number): string => `￥${(cents / 100).toFixed(2)}`
