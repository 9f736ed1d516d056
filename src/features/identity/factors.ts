/** Keeps what an identity card number can hold: at most 18 digits and capital X. */
export const filterIdCard = (text: string): string =>
  text
    .normalize('NFKC') // full-width digits
    .replace(/[^\dx]/gi, '')
    .toUpperCase()
    .slice(0, 18)

/** Tests the form only; the service checks the date and the check digit. */
export const isIdCard = (text: string): boolean => /^(\d{15}|\d{17}[\dX])$/.test(text)

export const isMainlandMobile = (text: string): boolean => /^1[3-9]\d{9}$/.test(text.trim())

/** The service's form of a mainland mobile number. */
export const requestMobile = (text: string): string => `+86${text.trim()}`

export const hasSmsProof = (mobile: string, code: string): boolean =>
  isMainlandMobile(mobile) && code.trim().length >= 4

/** A new verification must keep the verified name, of which only the first character and the length are known. */
export function nameState(text: string, maskedName = ''): 'idle' | 'error' | 'mismatch' | 'ok' {
  const name = text.trim()
  if (!name) return 'idle'
  if (!/^[\u4e00-\u9fa5·]{2,20}$/.test(name)) return 'error'
  if (!maskedName || maskedName.startsWith('*')) return 'ok'
  return name[0] === maskedName[0] && name.length === maskedName.length ? 'ok' : 'mismatch'
}
