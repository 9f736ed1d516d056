export const maskUserId = (id: string): string =>
  id.length <= 7 ? id : `${id.slice(0, 4)}***${id.slice(-3)}`

/** Hides most of an e-mail address, a phone number or a user name. */
export function maskAccount(account: string): string {
  const text = account.trim()
  if (!text) return ''
  if (text.includes('@')) {
    const [name, domain] = text.split('@')
    return `${name.slice(0, 1)}${'*'.repeat(Math.max(1, name.length - 1))}@${domain}`
  }
  const phone = text.replace(/[\s-]/g, '')
  if (/^\+?\d{7,}$/.test(phone)) return `${phone.slice(0, 3)}****${phone.slice(-4)}`
  return text.length <= 2 ? `${text[0]}*` : `${text[0]}***${text.at(-1)}`
}
