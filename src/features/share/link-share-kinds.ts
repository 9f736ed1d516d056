import { api } from '@/api'
import type { Envelope } from '@/api/errors'
import type { LinkShareRecord, ShareLook } from '@/api/modules/share'

interface LinkShareKind {
  /** Without it the page passes a ready link. */
  request?: (id: string, look: ShareLook) => Promise<Envelope<LinkShareRecord>>
  textKey: (name: string) => string
  untitled: string
}

export type LinkShareType = 'story' | 'plan' | 'item' | 'vaultItem' | 'invite' | 'foster' | 'adopt'

export const linkShareKinds: Record<LinkShareType, LinkShareKind> = {
  story: {
    request: (storyId, look) => api.share.shareStory({ ...look, storyId }),
    textKey: name => `story.share${name}`,
    untitled: 'story.untitled',
  },
  plan: {
    request: (planId, look) => api.share.sharePlan({ ...look, planId }),
    textKey: name => `avatarSelect.share${name}`,
    untitled: 'avatarSelect.untitled',
  },
  item: {
    request: (itemId, look) => api.share.shareItem({ ...look, itemId }),
    textKey: name => `avatarItem.share${name}`,
    untitled: 'avatarItem.untitled',
  },
  vaultItem: {
    request: (itemId, look) => api.share.shareVaultItem({ ...look, itemId }),
    textKey: name => `vault.item.share${name}`,
    untitled: 'vault.item.untitled',
  },
  invite: { textKey: name => `invite.share${name}`, untitled: 'invite.untitled' },
  foster: { textKey: name => `foster.share${name}`, untitled: 'foster.untitled' },
  adopt: {
    request: (agentId, look) => api.share.shareAgent({ ...look, agentId }),
    textKey: name => `world.share${name}`,
    untitled: 'world.untitled',
  },
}
