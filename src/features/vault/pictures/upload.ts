import { api } from '@/api'
import type { Id } from '@/api/call'

/** Returns the stored path. A response without one is a failure too. */
export async function uploadVaultImage(file: File, itemId?: Id): Promise<string> {
  const path = await api.vault.uploadImage(file, itemId)
  if (!path) throw new Error('The upload returned no path')
  return path
}
