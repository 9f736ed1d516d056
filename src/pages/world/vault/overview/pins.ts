import { createPins } from '@/utils/app/pins'

/** Shared by the whole vault's page and a doll's. */
export const pins = createPins('vault_item', 'vaultPinnedItems', {
  pinned: 'vault.overview.pinned',
  unpinned: 'vault.overview.unpinned',
  failed: 'vault.toast.opFailed',
})
