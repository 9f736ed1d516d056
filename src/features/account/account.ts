import { t } from '@/texts'

/** A country's dialling code, with the country's name. */
export interface AreaCode {
  name: string
  key: string
}

/** The service's list, or the built-in one if it has none. */
export const areaCodes = (configured?: readonly AreaCode[] | null): readonly AreaCode[] =>
  configured?.length
    ? configured
    : [
        { name: t('auth.countryChina'), key: '+86' },
        { name: t('auth.countryHongKong'), key: '+852' },
        { name: t('auth.countryTaiwan'), key: '+886' },
        { name: t('auth.countryUSA'), key: '+1' },
      ]

/** The digits of a typed or pasted number, and the area code if it begins with one of these. */
export function readPhone(text: string, codes: readonly AreaCode[]) {
  const compact = text.replace(/[^\d+]/g, '')
  // Thirteen digits are a number with an area code that has lost its plus.
  const international = compact.replace(/^(00|(?=[2-9]\d{12}$))/, '+')
  const areaCode = codes.find(({ key }) => international.startsWith(key))?.key
  const national = areaCode ? international.slice(areaCode.length) : compact
  // With an area code that is not offered, or 86 that is still being typed, it stays too long, so that it does not
  // pass for another number.
  const length = !areaCode && /^(\+|861)/.test(international) ? 15 : 11
  return { areaCode, number: national.replace(/\D/g, '').slice(0, length) }
}

/** Eleven digits, whatever the area code. */
export const isPhoneNumber = (text: string): boolean => /^\d{11}$/.test(text)

export const isEmail = (text: string): boolean =>
  /^[a-zA-Z0-9_.+-]+@[a-zA-Z0-9-]+\.[a-zA-Z0-9-.]+$/.test(text)

/** Mail services in the order in which they are offered. */
const emailDomains = [
  'qq.com',
  '163.com',
  '126.com',
  'gmail.com',
  'outlook.com',
  'hotmail.com',
  'foxmail.com',
  'icloud.com',
  'sina.com',
  '139.com',
  'aliyun.com',
  'yeah.net',
  '189.cn',
  'live.com',
  'yahoo.com',
]

/** The domains that complete the text after "@"; none before the "@" or once the address is complete. */
export function emailSuggestions(address: string, maxCount = 5): string[] {
  const [local, domain, ...more] = address.split('@')
  if (!local || domain === undefined || more.length) return []
  const typed = domain.trim().toLowerCase()
  const matching = emailDomains.filter(one => one.startsWith(typed))
  const found = matching.length ? matching : emailDomains.filter(one => one.includes(typed))
  return found.length === 1 && found[0] === typed ? [] : found.slice(0, maxCount)
}

/** The button's label during the resend countdown; some languages have the number inside the sentence. */
export function resendText(seconds: number): string {
  const text = t('auth.secondsRetry', { count: seconds })
  return text.includes(String(seconds)) ? text : seconds + text
}

/** Deliberately not translated. */
export const agreementRequired = '请先同意协议和隐私政策'
