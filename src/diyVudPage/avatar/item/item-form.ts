import { getCurrentScope, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { ItemEntrySubmission } from '@/api/modules/catalogue'
import { joinTexts } from '@/features/catalogue/records'
import { withLoading } from '@/shell/loading'
import type { PageQuery } from '@/shell/routes'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { useLoader } from '@/utils/async/loader'
import { chooseImageWithPermission } from '@/utils/media/choose-image'
import { maxImages, useSubmissions } from '../submission/submissions'

const emptyForm = () => ({
  links: [] as string[],
  images: [] as string[],
  name: '',
  category: '',
  remark: '',
  contact: '',
})

export function createItemSubmission(query: PageQuery<'diyVudPage/avatar/item-submit'>) {
  const scope = getCurrentScope()!
  const prefilled = (name: keyof typeof query) => (query.mode === 'correction' && query[name]?.trim()) || ''
  const correctionItemId = prefilled('itemId')
  const form = ref({
    ...emptyForm(),
    name: prefilled('name'),
    category: prefilled('category'),
    links: [prefilled('source')].filter(Boolean),
  })
  const categories = useLoader(async () => (await api.createVud.getItemCategories()).data)
  void categories.load()

  function toSubmission(): ItemEntrySubmission {
    const { links, images, name, category, remark, contact } = form.value
    const prefix = correctionItemId && `[${t('avatarSelect.itemCorrectionTitle')} #${correctionItemId}]`
    return {
      name: name.trim(),
      category,
      sourceLinks: links.map(url => ({ url })),
      images,
      remark: joinTexts([prefix, remark], '\n').slice(0, 1000),
      contact: contact.trim(),
    }
  }

  /** The first failure drops the rest. */
  async function uploadAll(files: File[]) {
    for (const file of files)
      if (scope.active && form.value.images.length < maxImages)
        form.value.images.push(await api.user.uploadImg(file))
  }

  return proxyRefs({
    form,
    categories,
    isCorrection: !!correctionItemId,
    toggleCategory: (code: string) => (form.value.category = form.value.category === code ? '' : code),
    async pickImages() {
      const count = maxImages - form.value.images.length
      const files = await chooseImageWithPermission({ count, sizeType: 'original' })
      await withLoading('', uploadAll(files)).catch(() => showToast(t('avatarSelect.itemSubmitUploadFail')))
    },
    submissions: useSubmissions({
      fetchMine: api.createVud.getMyItemSubmissions,
      problem: () => (form.value.links.length ? undefined : t('avatarSelect.itemSubmitSourceEmpty')),
      send: () => api.createVud.submitItemEntry(toSubmission()),
      reset: () => (form.value = emptyForm()),
    }),
  })
}
