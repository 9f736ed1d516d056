import { api } from '@/api'
import type { IdentityAuthStatus } from '@/api/modules/identity'

/** The identity record is stored nowhere: every screen that needs it asks again. */
export const fetchIdentityStatus = async (): Promise<IdentityAuthStatus> =>
  (await api.soundReproduction.getIdentityStatus()).data ?? {}
