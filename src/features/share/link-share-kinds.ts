import { api } from '@/api'
import type { Envelope } from '@/api/http'
import type { LinkShareRecord, ShareLook } from '@/api/modules/share'

interface LinkShareKind {
  /** Without it the page passes a ready link. */
  request?: (id: string, look: ShareLook) => Promise<Envelope<LinkShareRecord>>
  /** What the keys of its texts begin with. */
  prefix: string
  untitled: string
}

export type LinkShareType = 'story' | 'plan' | 'item' | 'vaultItem' | 'invite' | 'foster' | 'adopt'

export const linkShareKinds: Record<LinkShareType, LinkShareKind> = {
  story: {
    request: (storyId, look) => api.share.shareStory({ ...look, storyId }),
    prefix: 'story.share',
    untitled: 'story.untitled',
  },
  plan: {
    request: (planId, look) => api.share.sharePlan({ ...look, planId }),
    prefix: 'avatarSelect.share',
    untitled: 'avatarSelect.untitled',
  },
  item: {
    request: (itemId, look) => api.share.shareItem({ ...look, itemId }),
    prefix: 'avatarItem.share',
    untitled: 'avatarItem.untitled',
  },
  vaultItem: {
    request: (itemId, look) => api.share.shareVaultItem({ ...look, itemId }),
    prefix: 'vault.item.share',
    untitled: 'vault.item.untitled',
  },
  invite: { prefix: 'invite.share', untitled: 'invite.untitled' },
  foster: { prefix: 'foster.share', untitled: 'foster.untitled' },
  adopt: {
    request: (agentId, look) => api.share.shareAgent({ ...look, agentId }),
    prefix: 'world.share',
    untitled: 'world.untitled',
  },
}
