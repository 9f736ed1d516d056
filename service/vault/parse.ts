/** Smart fill: reads a Chinese description clause by clause, and reports what it had to skip. */
import type {
  SmartFillIssue,
  SmartFillModule,
  SmartFillResult,
  SmartFillValues,
} from '../../src/api/modules/vault'
import { dayFromNow } from '../dates'

/**
 * What differs between the forms; `readEntry` applies it to each clause in the same way.
 */
interface Grammar {
  /** The form key of an amount by the word before it. */
  amounts: Record<string, string>
  /** The first group of each pattern is the value. */
  words: Record<string, RegExp>
  /**
   * Chooses the form field for a date, and for any issue about that date, from the clause around
   * it.
   */
  dateKey(clause: string): string
}

/**
 * Both keys also get a flag when the clause tells whether they were paid, such as `depositPaid`.
 */
const payments = { 定金: 'deposit', 尾款: 'balance' }
const grammars: Record<SmartFillModule, Grammar> = {
  buy: {
    amounts: { ...payments, 全款: 'full', 邮费: 'shipping', 其他: 'other' },
    words: { method: /(转账|微信|闲鱼|淘宝|小红书|免费|抖音)/ },
    dateKey: () => 'date',
  },
  makeup: {
    amounts: { ...payments, 全款: 'full', 邮费: 'shipping' },
    words: { artist: /^(?:找的?)?(.+?)(?:壮士|妆师)/, duration: /工期\s*(\d+)/ },
    dateKey: () => 'finishDate',
  },
  making: {
    amounts: payments,
    words: { type: /(代工|团做|材料包|自制)/, workshop: /^(?:在|找)?(.+?(?:工坊|工作室))/ },
    // '预计12月15日交付' fills `etaDate`, while '6月1日下单' falls through to `orderDate`.
    dateKey: clause => (/预计|交付|出货/.test(clause) ? 'etaDate' : 'orderDate'),
  },
  sell: {
    amounts: { 成交价: 'price', 邮费: 'shipping', 手续费: 'fee' },
    words: { platform: /(闲鱼|淘宝|小红书|抖音|微信|QQ群|线下)/, buyer: /[出卖]给了?(.+)/ },
    dateKey: () => 'date',
  },
}

const relativeDays: Record<string, number> = { 前天: -2, 昨天: -1, 今天: 0, 明天: 1, 后天: 2 }

/** Undefined when the clause names no day, null when that day does not exist. */
function readDate(clause: string): string | null | undefined {
  // A relative word wins over digits in the same clause.
  const relative = Object.keys(relativeDays).find(word => clause.includes(word))
  if (relative) return dayFromNow(relativeDays[relative])
  const match = /(?:(\d{4})[年/-])?(\d\d?)[月/-](\d\d?)/.exec(clause)
  if (!match) return
  // Without a year, the current one is used. `Date` rolls impossible days over: 2月30日 becomes a
  // day in March, so the month check below fails and the result is null.
  const date = new Date(Number(match[1] ?? new Date().getFullYear()), +match[2] - 1, +match[3])
  // The Swedish locale writes local dates as 2026-06-20; `toISOString` could shift the day,
  // because it converts to UTC.
  return date.getMonth() === +match[2] - 1 ? date.toLocaleDateString('sv-SE') : null
}

/**
 * Appends to the caller's `issues` in clause order. When two clauses fill the same key, the later
 * one wins.
 */
function readEntry(module: SmartFillModule, text: string, issues: SmartFillIssue[]): SmartFillValues {
  const { amounts, words, dateKey } = grammars[module]
  const values: SmartFillValues = {}
  for (const clause of text.split(/[，,。；;\n]/).map(part => part.trim())) {
    const date = readDate(clause)
    if (date) values[dateKey(clause)] = date
    else if (date === null) issues.push({ code: 'INVALID_VALUE', field: dateKey(clause) })
    else if (/[上下]个?[周月]|前几天|月底|年底/.test(clause))
      issues.push({ code: 'AMBIGUOUS_DATE', field: dateKey(clause) })

    for (const [key, pattern] of Object.entries(words)) {
      const word = pattern.exec(clause)?.[1]
      if (word) values[key] = word
    }

    for (const [word, key] of Object.entries(amounts)) {
      // Allows up to three other characters between word and number, and at most two decimals.
      const amount = new RegExp(`${word}\\D{0,3}?(\\d+(?:\\.\\d\\d?)?)`).exec(clause)?.[1]
      if (!amount) continue
      values[key] = Number(amount)
      // The sale form gets no paid flags.
      if (module === 'sell') continue
      // A doubtful payment keeps its amount but sets no flag: '定金300好像已付' gives a deposit of 300
      // and an issue.
      if (/好像|可能|不记得/.test(clause)) issues.push({ code: 'AMBIGUOUS_PAYMENT_STATUS', field: key })
      else if (/[已未没待]付/.test(clause)) values[`${key}Paid`] = clause.includes('已付')
    }
    // Free shipping counts only for forms with a shipping amount.
    if (clause.includes('包邮') && amounts.邮费) values.shipping = 0
    // A total can't be split between deposit and balance, so it is reported and not stored.
    if (/(一共|总共|总价)\D{0,3}\d/.test(clause)) issues.push({ code: 'UNALLOCATED_TOTAL' })
    if (module === 'makeup' && /当前|现在的妆/.test(clause)) values.current = true
  }
  return values
}

/** Makeup entries are separated by a semicolon or a line break. */
export function parseDescription(module: SmartFillModule, text: string): SmartFillResult {
  const issues: SmartFillIssue[] = []
  // Only makeup gives several entries; in other forms a semicolon just ends a clause. Entries
  // without values are dropped, but their issues stay.
  const entries = (module === 'makeup' ? text.split(/[；;\n]/) : [text])
    .map(part => readEntry(module, part, issues))
    .filter(values => Object.keys(values).length)
  // Reported only when nothing was read and nothing else was reported, as for '你好'.
  if (!entries.length && !issues.length) issues.push({ code: 'UNRECOGNIZED_TEXT' })
  return { values: module === 'makeup' ? entries : (entries[0] ?? {}), issues }
}
