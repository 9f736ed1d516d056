/*
 * Requests share links for vaults, stories, plans, items and agents, and claims trials from a
 * share code. The link calls are built by one helper and share a reply type, while the two claims
 * send a `guestId` beside the code.
 */
import { call, type Id } from '../call'
import type { Castings } from './story-reader'

export interface LinkShareRecord {
  url?: string
  shareUrl?: string
  title?: string
  summary?: string
  /** A URL or an object path. */
  cover?: string
}

/** The theme of the web page behind the link. */
export interface ShareLook {
  theme: 'day' | 'night'
}

/**
 * The type argument names only what is shared; `ShareLook` is merged in, so leaving out `theme`
 * fails to compile.
 */
const link = <Target extends object>() => call<LinkShareRecord, ShareLook & Target>({ isRepeatable: true })

export const share = {
  shareVault: link<{ dollItemId?: number }>()('POST /app/share/vault'),
  shareVaultItem: link<{ itemId: string }>()('POST /app/share/vault/item'),
  shareWacal: link<{ yearMonth: string }>()('POST /app/share/wacal'),
  shareStory: link<{ storyId: string }>()('POST /app/share/story'),
  sharePlan: link<{ planId: string }>()('POST /app/share/plan'),
  shareItem: link<{ itemId: string }>()('POST /app/share/item'),
  shareAgent: link<{ agentId: string }>()('POST /app/share/agent'),
  claimAgentTrial: call<void, { shareCode: string; guestId: string }>({ asksLogin: false })(
    'POST /app/share/agent/claim',
  ),
  claimStoryTrial: call<
    { playId?: Id } | null,
    { shareCode: string; guestId: string; agentId?: Id; castings?: Castings }
  >()('POST /app/share/story/claim'),
}
