import { proxyRefs, reactive, ref } from 'vue'
import { api } from '@/api'
import type { SavedDraft } from '@/api/modules/avatar'
import { describeError } from '@/platform/log'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { readList } from '@/utils/format/values'
import type { AvatarCommands } from '../../view/commands'
import { requireEditorLogin } from '../login'
import { normalizePart, type Part } from '../parts/part'
import type { Design } from './design'
import { buildDraftPayload, type DraftFields } from './payload'

function extractDraftId(data: SavedDraft | undefined): string {
  if (typeof data !== 'object' || !data) return String(data ?? '')
  return String(data.id || data.draftId || data.orderId || extractDraftId(data.data))
}

/** `draftId` names a saved design; without it, `id` names a base model. */
export interface EditorQuery {
  id?: string
  draftId?: string
}

interface Dependencies {
  design: Design
  view: Pick<AvatarCommands, 'captureImage'>
  query: EditorQuery
}

/** The design on the service: reads a draft or a base model's first parts, and saves. */
export function createDraft({ design, view, query }: Dependencies) {
  const fields = reactive<DraftFields>({
    id: query.draftId ?? '',
    groupId: query.id ?? '',
    name: t('avatarBuilder.defaultName'),
    resourceUrl: '',
  })
  const isSaving = ref(false)
  /** A data URL of the doll as it was last saved. */
  const picture = ref('')

  async function fetchParts(): Promise<Part[]> {
    if (!fields.id) {
      const { data } = await api.createVud.getComponentsFisrtEditPage({ id: fields.groupId })
      return readList(data).filter(Boolean).map(normalizePart)
    }
    const { data } = await api.createVud.getDraftDetail(fields.id)
    fields.groupId = String(data?.groupId || fields.groupId)
    fields.name = data?.name || fields.name
    fields.resourceUrl = data?.resourceUrl ?? ''
    return readList(data?.components).filter(Boolean).map(normalizePart)
  }

  const post = exclusive(isSaving, async () => {
    let failure = t('avatarBuilder.imageUploadFailed')
    try {
      picture.value = await view.captureImage()
      const { data: path } = await api.createVud.uploadPicture(picture.value)
      failure = t('ttsModel.saveFailed')
      const { data } = await api.createVud.saveBjdDrafts(buildDraftPayload(design, fields, path ?? ''))
      fields.id = extractDraftId(data) || fields.id
      return true
    } catch (error) {
      console.warn('[avatar] draft not saved', describeError(error))
      showFailure(error, failure)
      return false
    }
  })

  /** False when it failed or another save runs; the user has been told. */
  async function store(): Promise<boolean> {
    if (isSaving.value) showToast(t('avatarBuilder.draftSavingWait'))
    return !!(await post())
  }

  return proxyRefs({
    fields,
    isSaving,
    picture,
    fetchParts,
    store,
    async save() {
      if ((await requireEditorLogin()) && (await store()))
        showToast(t('ttsModel.saveSuccess'), { icon: 'success' })
    },
  })
}

export type Draft = ReturnType<typeof createDraft>
