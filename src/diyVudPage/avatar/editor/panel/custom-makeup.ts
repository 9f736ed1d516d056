import { computed, proxyRefs, ref, shallowRef, watch } from 'vue'
import { api } from '@/api'
import { openDocument } from '@/platform/files'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { firstText, readObject } from '@/utils/format/values'
import { chooseImageWithPermission } from '@/utils/media/choose-image'
import { ossImageUrl } from '@/utils/media/images'
import type { Applying } from '../design/applying'
import type { Design } from '../design/design'
import type { DraftFields } from '../design/payload'
import { requireEditorLogin } from '../login'
import { keyOf, ownPictureOf, type Part } from '../parts/part'
import type { Catalogue } from './catalogue'

interface Dependencies {
  design: Design
  catalogue: Catalogue
  applying: Applying
  draft: DraftFields
}

function uploadedPath(data: unknown): string {
  const { url, fileUrl, resourceUrl, path, src } = readObject(data)
  return firstText(data, url, fileUrl, resourceUrl, path, src)
}

async function fetchTemplate(url: string): Promise<File> {
  const response = await fetch(url, { credentials: 'omit' })
  if (response.status !== 200) throw new Error(`status ${response.status}`)
  return new File([await response.blob()], 'makeup-template.psd')
}

/** Makeup that the user paints on a downloaded template and uploads. */
export function createCustomMakeup({ design, catalogue, applying, draft }: Dependencies) {
  const isOpen = ref(false)
  const template = shallowRef<Part>()
  /** The object path of the picture that `apply` puts on. */
  const uploaded = ref('')
  const isApplying = ref(false)

  watch(
    () => catalogue.partTab,
    () => (isOpen.value = false),
  )

  /** The worn record of a custom makeup carries the user's picture; the list's does not. */
  const withOwnPicture = (part: Part) =>
    design.inTab(catalogue.partTab).find(worn => keyOf(worn) === keyOf(part) && ownPictureOf(worn)) ?? part

  async function open(listed: Part) {
    const part = withOwnPicture(listed)
    const tab = catalogue.partTab
    await applying.apply(part)
    if (tab !== catalogue.partTab) return
    template.value = part
    uploaded.value = ownPictureOf(part) || draft.resourceUrl
    isOpen.value = true
  }

  async function downloadTemplate() {
    if (!(await requireEditorLogin()) || !template.value) return
    const url = [template.value.variant, ...template.value.variants].find(({ fileUrl }) => fileUrl)?.fileUrl
    if (!url) return showToast(t('avatarBuilder.custom.noTemplate'))
    try {
      const file = await withLoading(t('avatarBuilder.custom.downloading'), fetchTemplate(url))
      if (!(await openDocument(file))) showToast(t('avatarBuilder.custom.downloaded'))
    } catch (error) {
      showFailure(error, t('avatarBuilder.custom.downloadFailed'))
    }
  }

  async function upload() {
    if (!(await requireEditorLogin())) return
    const [file] = await chooseImageWithPermission({ sourceType: 'album', sizeType: 'original' })
    if (!file) return
    if (!/\.png$/i.test(file.name)) return showToast(t('avatarBuilder.custom.pngOnly'))
    try {
      const { data } = await withLoading(t('common.uploading'), api.createVud.uploadPicture(file))
      const path = uploadedPath(data)
      if (!path) return showToast(t('avatarBuilder.custom.noAddress'))
      uploaded.value = path
      showToast(t('roleConfig.uploadSuccess'), { icon: 'success' })
    } catch (error) {
      showFailure(error, t('profile.uploadFailed'))
    }
  }

  const apply = exclusive(isApplying, async () => {
    if (!(await requireEditorLogin()) || !uploaded.value || !template.value) return
    const resourceUrl = (draft.resourceUrl = uploaded.value)
    const isApplied = await applying.apply({
      ...template.value,
      id: template.value.id ?? `custom-makeup-${Date.now()}`,
      name: template.value.name || t('avatarBuilder.custom.title'),
      resourceUrl,
      previewUrl: ossImageUrl(resourceUrl),
      componentParams: { ...readObject(template.value.componentParams), resourceUrl },
    })
    if (!isApplied) return
    showToast(t('avatarBuilder.custom.applied'), { icon: 'success' })
    isOpen.value = false
  })

  return proxyRefs({
    isOpen,
    isApplying,
    canApply: computed(() => !!uploaded.value),
    preview: computed(() =>
      ossImageUrl(uploaded.value || template.value?.previewUrl || template.value?.resourceUrl),
    ),
    withOwnPicture,
    open,
    downloadTemplate,
    upload,
    apply,
  })
}
