/*
 * Holds the state of the form for submitting a plan: its fields, the scales on offer, and the
 * pictures, which are chosen, cropped and uploaded one after another. Uploaded paths land in the
 * form, and the shared submission logic reads the same ref to check, convert and send it. It must
 * be created inside an effect scope, whose end also stops the row of crops.
 */
import { promiseTimeout } from '@vueuse/core'
import { computed, getCurrentScope, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { PlanEntrySubmission, PlanSaleStatus } from '@/api/modules/catalogue'
import { cropPicture } from '@/features/crop/crop'
import { withLoading } from '@/shell/loading'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import { chooseImageWithPermission } from '@/utils/media/choose-image'
import { maxImages, useSubmissions } from '../submission/submissions'

const defaultPlanScales = '特六 12分 8分 6分 三插六 三插十二 三插四 2分 叔体 3分 4分 5分'.split(' ')
/** The choice after which the user types the scale. No scale is blank. */
export const otherScale = ' '

/**
 * A function, so that each reset gets fresh arrays and not those that an earlier form has filled.
 */
const emptyForm = () => ({
  name: '',
  series: '',
  plannerName: '',
  plannerXhsUrl: '',
  plannerTaobaoUrl: '',
  scale: '',
  customScale: '',
  productType: '',
  styleSpec: '',
  heightValue: '',
  heightUnit: 'cm',
  features: '',
  /** In the order of the taps. */
  wigTypes: [] as string[],
  releaseMonth: '',
  saleStatus: 'ON_SALE' as PlanSaleStatus,
  coverUrl: '',
  images: [] as string[],
  sourceUrl: '',
  remark: '',
  contact: '',
})
export type PlanForm = ReturnType<typeof emptyForm>

/**
 * Takes the form-only fields out and folds them into what the service expects: "60" and "cm"
 * become "60cm", while an empty height stays empty without its unit. Wig types are joined as "A /
 * B" in the order of the taps.
 */
const toSubmission = ({
  customScale,
  heightValue,
  heightUnit,
  wigTypes,
  ...form
}: PlanForm): PlanEntrySubmission => ({
  ...form,
  name: form.name.trim(),
  scale: form.scale === otherScale ? customScale : form.scale,
  sizeDesc: heightValue && heightValue + heightUnit,
  wigType: wigTypes.join(' / '),
})

export function createPlanSubmission(name: string) {
  // Kept because the scope can no longer be asked for after an await.
  const scope = getCurrentScope()!
  const form = ref({ ...emptyForm(), name })
  // Loaded scales follow the default ones, without repeats; until they arrive the defaults stand
  // alone.
  const scales = useLoader(async () => (await api.createVud.getPlanScales()).data)
  void scales.load()

  /** One crop page a picture. A cancel drops the rest; a failed upload skips only its picture. */
  const cropAndUpload = exclusive(async (files: File[], mode: 'plan-cover' | 'plan-gallery') => {
    for (const [index, file] of files.entries()) {
      if (index) await promiseTimeout(220)
      // False once the scope has been stopped, so no crop page opens after the user has left.
      const cropped = scope.active && (await cropPicture(file, { mode }))
      if (!cropped) return
      try {
        const path = await withLoading('', api.user.uploadImg(cropped))
        // A new cover replaces the old one, while gallery pictures are appended.
        if (mode === 'plan-cover') form.value.coverUrl = path
        else form.value.images.push(path)
      } catch (error) {
        showFailure(error, t('avatarSelect.itemSubmitUploadFail'))
      }
    }
  })

  async function chooseAndCrop(count: number, mode: 'plan-cover' | 'plan-gallery') {
    const files = await chooseImageWithPermission({ count, sizeType: 'original' })
    // The cut keeps to the limit even if more files come back than were asked for.
    await cropAndUpload(files.slice(0, count), mode)
  }

  return proxyRefs({
    form,
    scaleOptions: computed(() =>
      [
        ...new Set([...defaultPlanScales, ...(scales.data ?? [])].map(scale => String(scale ?? '').trim())),
      ].filter(Boolean),
    ),
    pickCover: () => chooseAndCrop(1, 'plan-cover'),
    // The room left is worked out at the tap: with 4 pictures of 6, two more may be chosen.
    pickImages: () => chooseAndCrop(maxImages - form.value.images.length, 'plan-gallery'),
    submissions: useSubmissions({
      form,
      emptyForm,
      fetchMine: api.createVud.getMyPlanSubmissions,
      problem: () => (form.value.name.trim() ? undefined : t('avatarSelect.submitNameEmpty')),
      toSubmission: () => toSubmission(form.value),
      send: api.createVud.submitPlanEntry,
    }),
  })
}
