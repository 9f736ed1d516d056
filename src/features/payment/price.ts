/** Cents as yuan: "30", "19.90". */
export const formatYuan = (cents: number): string => (cents / 100).toFixed(cents % 100 ? 2 : 0)
