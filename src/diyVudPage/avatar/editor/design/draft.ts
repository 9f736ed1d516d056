import { proxyRefs, reactive, ref } from 'vue'
import { api } from '@/api'
import { unlessRefused } from '@/api/errors'
import type { AvatarComponentRecord, SavedDraft } from '@/api/modules/avatar'
import { describeError } from '@/platform/log'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { createOnce } from '@/utils/async/write'
import { isOn, readList } from '@/utils/format/values'
import type { AvatarCommands } from '../../view/commands'
import { requireEditorLogin } from '../login'
import { normalizePart } from '../parts/part'
import type { Design } from './design'
import { buildDraftPayload, type DesignState, type DraftFields } from './payload'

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
  view: Pick<AvatarCommands, 'captureImage' | 'isUnsupported'>
  query: EditorQuery
  /** Whether the user has changed anything since the design was loaded or saved. */
  isDirty: () => boolean
  onSaved: () => void
}

const toParts = (records: AvatarComponentRecord[] | undefined) =>
  readList(records).filter(Boolean).map(normalizePart)

/** The design on the service: reads a draft or a base model's first parts, and saves. */
export function createDraft({ design, view, query, isDirty, onSaved }: Dependencies) {
  const fields = reactive<DraftFields>({
    id: query.draftId ?? '',
    groupId: query.id ?? '',
    name: t('avatarBuilder.defaultName'),
    resourceUrl: '',
  })
  /** A data URL of the doll as it was last saved. */
  const picture = ref('')

  async function fetch(): Promise<DesignState> {
    if (!fields.id) {
      const { data } = await api.createVud.getComponentsFisrtEditPage({ id: fields.groupId })
      return { name: fields.name, resourceUrl: '', parts: toParts(data) }
    }
    const { data } = await api.createVud.getDraftDetail(fields.id)
    fields.groupId = String(data?.groupId || fields.groupId)
    return {
      name: data?.name || fields.name,
      resourceUrl: data?.resourceUrl ?? '',
      parts: toParts(data?.components),
    }
  }

  let picturePath = ''
  let hasSent = false
  async function send() {
    hasSent = true
    const { data } = await api.createVud.saveBjdDrafts(buildDraftPayload(design, fields, picturePath))
    return extractDraftId(data)
  }
  const create = createOnce({
    send,
    list: async () => (await api.createVud.getDrafts()).data,
    // The one that is found will be replaced. After a reload, nothing tells it from one that was made elsewhere.
    isAlike: ({ groupId }) => hasSent && String(groupId ?? fields.groupId) === fields.groupId,
  })

  /** Paid, perhaps on another device: the service refuses to change it. */
  const isOrdered = async () =>
    isOn((await unlessRefused(api.createVud.getDraftDetail(fields.id)))?.data?.isPaid)

  let failure = ''
  async function post() {
    failure = t('ttsModel.saveFailed')
    const becomesNew = !!fields.id && isDirty() && (await isOrdered())
    failure = t(view.isUnsupported ? 'avatarBuilder.unsupported' : 'avatarBuilder.imageUploadFailed')
    picture.value = await view.captureImage()
    picturePath = (await api.createVud.uploadPicture(picture.value)).data ?? ''
    failure = t('ttsModel.saveFailed')
    if (becomesNew) fields.id = ''
    if (!fields.id) {
      const created = await create()
      if (typeof created === 'string') return void (fields.id = created)
      fields.id = String(created.id) // by an earlier try, which may lack the latest changes
    }
    await send()
  }

  /** False when it failed; the user has been told. */
  async function store(): Promise<boolean> {
    try {
      await withLoading(t('common.saving'), post())
      onSaved()
      return true
    } catch (error) {
      console.warn('[avatar] draft not saved', describeError(error))
      showFailure(error, failure)
      return false
    }
  }

  return proxyRefs({
    fields,
    picture,
    fetch,
    /** Stores the design with the picture of the last save. */
    send,
    store,
    async save() {
      const { id } = fields
      if (!(await requireEditorLogin()) || !(await store())) return
      const subtitle = id && id !== fields.id ? t('vault.item.copied') : ''
      showToast(t('ttsModel.saveSuccess'), { icon: 'success', subtitle })
    },
  })
}

export type Draft = ReturnType<typeof createDraft>
