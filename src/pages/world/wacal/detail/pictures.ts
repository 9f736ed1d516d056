import { reactive } from 'vue'
import { api } from '@/api'
import type { WacalShowDetail } from '@/api/modules/wacal'
import { createImageSigner } from '@/utils/media/image-signer'

const resolveWacalImage = createImageSigner(api.wacal.signImages).sign

/** The URLs of a show's cover and logos by their stored paths. A picture that cannot be signed has none. */
export function useShowPictures() {
  const urls = reactive(new Map<string | undefined, string>())

  async function resolve(path?: string) {
    const url = await resolveWacalImage(path)
    if (url) urls.set(path, url)
  }

  function resolveAll({ coverUrl, exhibitors }: WacalShowDetail) {
    for (const path of [coverUrl, ...(exhibitors ?? []).map(({ logoUrl }) => logoUrl)]) void resolve(path)
  }

  return { urls, resolveAll }
}
