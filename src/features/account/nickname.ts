/** The name to show for a user; never a phone number or an account name. */
export function resolveDisplayNickname(
  user: Record<string, unknown> | null | undefined,
  fallback: string,
): string {
  const nickname = String(user?.nickname ?? '').trim()
  const accounts = [user?.username, user?.mobile, user?.phone, user?.account]
  const account = accounts.map(name => String(name ?? '').trim()).find(Boolean)
  const isPhone = /^\+?\d{6,}$/.test(nickname.replace(/[\s-]/g, ''))
  return !nickname || nickname === account || isPhone ? fallback : nickname
}
