import { getCurrentScope, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { ItemEntrySubmission } from '@/api/modules/catalogue'
import { joinTexts } from '@/features/catalogue/records'
import { withLoading } from '@/shell/loading'
import type { PageQuery } from '@/shell/routes'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useLoader } from '@/utils/async/loader'
import { cutText } from '@/utils/format/text'
import { chooseImageWithPermission } from '@/utils/media/choose-image'
import { maxImages, useSubmissions } from '../submission/submissions'
import { extractUrl, isWebLink } from './source-links'

const emptyForm = () => ({
  links: [] as string[],
  /** In the field for one more link, while that is open. */
  linkDraft: null as string | null,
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
      remark: cutText(joinTexts([prefix, remark], '\n'), 1000),
      contact: contact.trim(),
    }
  }

  /** Takes over the typed link and closes its field, or returns what is wrong with it. */
  function commitLink(): string | undefined {
    const link = extractUrl(form.value.linkDraft ?? '')
    if (link && !isWebLink(link)) return t('avatarSelect.itemSubmitLinkInvalid')
    if (form.value.links.includes(link)) return t('avatarSelect.itemSubmitLinkDuplicate')
    if (link) form.value.links.push(link)
    form.value.linkDraft = null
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
      await withLoading('', uploadAll(files)).catch((error: unknown) =>
        showFailure(error, t('avatarSelect.itemSubmitUploadFail')),
      )
    },
    commitLink,
    submissions: useSubmissions({
      form,
      emptyForm,
      fetchMine: api.createVud.getMyItemSubmissions,
      problem() {
        // The field may still offer a link from the clipboard that is in the list.
        if (form.value.links.includes(extractUrl(form.value.linkDraft ?? ''))) form.value.linkDraft = null
        return commitLink() ?? (form.value.links.length ? undefined : t('avatarSelect.itemSubmitSourceEmpty'))
      },
      toSubmission,
      send: api.createVud.submitItemEntry,
    }),
  })
}
