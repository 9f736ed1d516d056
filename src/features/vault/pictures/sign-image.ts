import { api } from '@/api'
import { createImageSigner } from '@/utils/media/image-signer'

export const { known: knownVaultImageUrl, sign: signVaultImage } = createImageSigner(api.vault.signImages)
