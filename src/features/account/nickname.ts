import { isEmail } from './account'

/** The name to show for a user; never a phone number, an e-mail address or an account name. */
export function resolveDisplayNickname(
  user: Record<string, unknown> | null | undefined,
  fallback: string,
): string {
  const nickname = String(user?.nickname ?? '').trim()
  const accounts = [user?.username, user?.mobile, user?.phone, user?.account]
  const isAccount = accounts.some(name => String(name ?? '').trim() === nickname)
  const isPhone = /^\+?\d{6,}$/.test(nickname.replace(/[\s-]/g, ''))
  return !nickname || isAccount || isPhone || isEmail(nickname) ? fallback : nickname
}
