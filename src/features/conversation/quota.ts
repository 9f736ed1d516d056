import type { MemberUsage } from '@/api/modules/member'

/** The remaining quota in whole percent; 100 without a limit. */
export function percentLeft({ dailyChatCharLimit, dailyChatCharUsed }: MemberUsage): number {
  const limit = Number(dailyChatCharLimit)
  if (!(limit > 0)) return 100
  const used = Math.max(0, Number(dailyChatCharUsed) || 0)
  return Math.max(0, Math.ceil(((limit - used) * 100) / limit))
}

/** Which daily quota an error message says is used up. The service has no code for either. */
export function exhaustedQuotaOf(message = ''): 'chat' | 'pictures' | undefined {
  if (!/上限|用量|额度|quota|limit/i.test(message)) return undefined
  return /发图|图片|image/i.test(message) ? 'pictures' : 'chat'
}
