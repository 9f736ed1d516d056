import { readStorage, writeStorage } from '@/platform/storage'
import { localeStore } from '@/store/locale'

/** Yuan as a form holds it: a number as loaded, a text once typed, empty when there is none. */
export type Amount = number | string

/** The service stores fen in a signed 32-bit integer. */
const maxVaultAmount = 21474836.47
const masked = '¥****'

const toNumber = (value: unknown) => Number(value) || 0

export const fenToYuan = (fen?: number | null) => toNumber(fen) / 100
export const yuanToFen = (yuan?: Amount) => Math.round(toNumber(yuan) * 100)
const roundCents = (yuan?: Amount) => Math.round((toNumber(yuan) + Number.EPSILON) * 100) / 100

/** Adds in whole fen, so a long list gathers no rounding error. */
export const sumYuan = (amounts: readonly Amount[]) =>
  fenToYuan(amounts.reduce<number>((fen, amount) => fen + yuanToFen(amount), 0))

function formatAmount(yuan: Amount): string {
  const rounded = roundCents(yuan)
  const digits = Math.abs(rounded).toFixed(2).replace(/\.00$/, '')
  return (rounded < 0 ? '-' : '') + digits.replace(/\B(?=(\d{3})+(?!\d))/g, ',')
}

export const formatMoney = (yuan: Amount, reveal = true) => (reveal ? `¥${formatAmount(yuan)}` : masked)

const chineseUnits = [{ size: 1e4, suffix: 'w' }]
const westernUnits = [
  { size: 1e3, suffix: 'k' },
  { size: 1e6, suffix: 'm' },
  { size: 1e9, suffix: 'b' },
]

/** About seven characters after the "¥": 12345.67 reads ¥1.235w in Chinese and ¥12.35k elsewhere. */
export function formatCompactMoney(yuan: Amount, reveal = true): string {
  if (!reveal) return masked
  const sign = toNumber(yuan) < 0 ? '-' : ''
  const size = Math.abs(toNumber(yuan))
  const units = localeStore.state.locale.startsWith('zh') ? chineseUnits : westernUnits
  const decimalsLeft = (value: number, width: number) =>
    Math.max(0, width - sign.length - String(Math.floor(value)).length)
  const inUnit = (unit: number) => Number((size / unit).toFixed(decimalsLeft(size / unit, 4)))

  if (size < units[0].size) return `¥${sign}${Number(size.toFixed(Math.min(2, decimalsLeft(size, 6))))}`
  // Rounding can reach the next unit: 999999 is 1m, not 1000k.
  const unit = units.find((unit, i) => !units[i + 1] || inUnit(unit.size) < units[i + 1].size / unit.size)!
  return `¥${sign}${inUnit(unit.size)}${unit.suffix}`
}

/** What an amount field keeps of the typed text: digits, one point, two decimals, at most the maximum. */
export function cleanAmountInput(typed: string): string {
  const [whole, ...decimals] = typed.replace(/[^\d.]/g, '').split('.')
  const text = decimals.length ? `${whole || '0'}.${decimals.join('').slice(0, 2)}` : whole
  return Number(text) > maxVaultAmount ? String(maxVaultAmount) : text.replace(/^0+(?=\d)/, '')
}

export const getRevealMoney = () => readStorage('vaultRevealMoney') === true
export const setRevealMoney = (reveal: boolean) => writeStorage('vaultRevealMoney', reveal)
