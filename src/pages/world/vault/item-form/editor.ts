import { computed, inject, proxyRefs, ref, type InjectionKey } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import type { SmartFillModule, VaultItemPayload, VaultStatus } from '@/api/modules/vault'
import type { PickDate } from '@/features/vault/model/dates'
import { needsDeadline } from '@/features/vault/model/deadline'
import {
  emptyVaultForm,
  vaultFormToPayload,
  vaultItemToForm,
  type VaultItemForm,
} from '@/features/vault/model/form'
import { showSavedItem } from '@/features/vault/data/item-lists'
import { useVaultLoader } from '@/features/vault/data/loaders'
import type { VaultModule } from '@/features/vault/model/options'
import { fetchVaultItem, fetchVaultItems } from '@/features/vault/data/requests'
import { keepLostFields, recallLostFields } from '@/features/vault/data/status-change'
import { queueWrite } from '@/features/vault/data/write-queue'
import { askConfirm } from '@/shell/dialogs'
import { withLoading } from '@/shell/loading'
import { useClosePage } from '@/shell/pages'
import type { PageQuery } from '@/shell/routes'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { isSameStored, mergeEdits } from '@/utils/app/edits'
import { showFailure } from '@/utils/app/failure'
import { useUnsavedWork } from '@/utils/app/unsaved-work'
import { useLoader } from '@/utils/async/loader'
import { createOnce } from '@/utils/async/write'
import { toggled } from '@/utils/format/lists'
import {
  createMakeupEdit,
  restoreMakeupEdit,
  toMakeupEntry,
  withoutMakeup,
  withProposedMakeups,
  type MakeupEntryEdit,
} from './makeup-edits'
import { toPaths, toPhotos, usePhotoUploads, type Photo } from './photos'
import type { SmartFillApplyPayload } from './smart-fill/proposal'

/** The item being added or edited. Photos, tags and makeup entries are kept in their editable shapes until it is saved. */
export function createEditor(query: PageQuery<'pages/world/vault/item-form/index'>, pickDate: PickDate) {
  const { id: editId, fromWatch, name } = query
  const closePage = useClosePage()
  const uploads = usePhotoUploads(editId)

  const form = ref<VaultItemForm>({ ...emptyVaultForm(), ...(fromWatch && name && { name, st: 'ship' }) })
  const photos = ref<Photo[]>([])
  const tagRows = ref<{ k: string; v: string }[]>([])
  const makeupEdits = ref<MakeupEntryEdit[]>([])

  const loader = useVaultLoader(
    () => fetchVaultItem(editId!),
    item => {
      form.value = vaultItemToForm({ ...item, dollIds: recallLostFields(item).dollIds })
      photos.value = toPhotos(item.images)
      tagRows.value = Object.entries(item.tags).map(([k, v]) => ({ k, v: String(v ?? '') }))
      makeupEdits.value = item.makeup.map(createMakeupEdit)
      loadedPayload = toPayload()
      work.markSaved()
    },
  )
  /** What the user's edits are compared with. */
  let loadedPayload: VaultItemPayload
  /** The user's items, among them the dolls that this one may belong to. */
  const items = useLoader(() => fetchVaultItems())
  void items.load()
  const read = () => ({
    form: form.value,
    paths: toPaths(photos.value).filter(Boolean),
    tagRows: tagRows.value,
    makeupEdits: makeupEdits.value,
  })
  const work = useUnsavedWork({
    read,
    restore(data, base) {
      form.value = data.form
      photos.value = toPhotos(data.paths)
      tagRows.value = data.tagRows
      makeupEdits.value = data.makeupEdits.map(restoreMakeupEdit)
      loadedPayload = toPayload(base)
    },
  })
  if (editId) void loader.load()
  else work.markSaved()
  const isReady = computed(() => !editId || !!loader.data)

  /** Without a deadline, the one that an earlier status had. It is only offered: the user has to pick it again. */
  const latestDeadline = () =>
    form.value.etaDate || (loader.data ? recallLostFields(loader.data).etaDate : '')
  const pickDeadline = () =>
    pickDate({
      title: t('vault.form.deadline'),
      current: latestDeadline(),
      onPick: date => (form.value.etaDate = date),
    })

  function selectStatus(status: VaultStatus) {
    form.value.st = status
    if (needsDeadline(status) && !form.value.etaDate) pickDeadline()
  }

  /** A section that is switched off keeps its values; only the save leaves them out. */
  function toggleModule(module: VaultModule) {
    form.value.modules = toggled(form.value.modules, module)
    if (module === '妆容' && form.value.modules.includes(module) && !makeupEdits.value.length) addMakeup()
  }

  function addMakeup() {
    makeupEdits.value.push(createMakeupEdit({ current: !makeupEdits.value.length }))
  }

  async function removeMakeup(edit: MakeupEntryEdit, name: string) {
    const confirmed = await askConfirm({
      title: t('vault.form.delMakeupTitle'),
      content: t('vault.form.delMakeupConfirm', { name }),
      confirmText: t('common.delete'),
      tone: 'danger',
    })
    if (confirmed) makeupEdits.value = withoutMakeup(makeupEdits.value, edit)
  }

  const valuesOf = (module: SmartFillModule): object[] =>
    module === 'makeup' ? makeupEdits.value : [form.value[module]]

  function applySmartFill({ module, values, makeupMode }: SmartFillApplyPayload) {
    if (module === 'makeup') {
      makeupEdits.value = withProposedMakeups(makeupMode === 'replace' ? [] : makeupEdits.value, values)
    } else {
      const section = form.value[module]
      for (const [key, value] of Object.entries(values[0]))
        if (Object.hasOwn(section, key))
          Reflect.set(section, key, value ?? (key.endsWith('Paid') ? false : ''))
    }
    showToast(t('vault.smartFill.applied'), { icon: 'success' })
  }

  /** Tells the user what stands in the way of saving. */
  function isComplete(): boolean {
    const { name, st, etaDate } = form.value
    if (!isReady.value) {
      showToast(t('vault.toast.loadFailed'), { icon: 'error' })
      void loader.load()
    } else if (uploads.uploading) showToast(t('vault.form.uploadingWait'))
    else if (!name.trim()) showToast(t('vault.form.needName'))
    else if (needsDeadline(st) && !etaDate) {
      showToast(t('vault.form.deadlineRequired'))
      pickDeadline()
    } else return true
    return false
  }

  function toPayload({ form, paths, tagRows, makeupEdits } = read()) {
    const tags = tagRows.map(({ k, v }) => [k.trim(), v.trim()] as const).filter(([k]) => k)
    return vaultFormToPayload({
      ...form,
      images: paths,
      tags: Object.fromEntries(tags),
      makeup: makeupEdits.map(toMakeupEntry),
    })
  }

  const create = createOnce({
    send: async (payload: VaultItemPayload) => ({ id: (await api.vault.createItem(payload)).data }),
    list: () => fetchVaultItems(),
    isAlike: (item, { name }) => item.name === name,
  })
  const add = async (payload: VaultItemPayload) => ({ id: (await create(payload)).id, payload })

  /** By an earlier try, perhaps without an answer. */
  let sent: VaultItemPayload | undefined
  async function update(id: Id, typed: VaultItemPayload) {
    const latest = vaultItemToForm(await fetchVaultItem(id))
    const makeup = latest.makeup.map(createMakeupEdit).map(toMakeupEntry)
    const stored = vaultFormToPayload({ ...latest, makeup })
    if (isSameStored(stored, sent)) loadedPayload = stored
    const payload = (sent = await mergeEdits(loadedPayload, typed, stored))
    await api.vault.updateItem(id, payload)
    return { id, payload }
  }

  /** Stays set after a success: a tap before the page closes must not add the item twice. */
  let locked = false

  async function save() {
    if (locked || !isComplete()) return
    const payload = toPayload()
    locked = true
    try {
      const saved = await withLoading(
        t('vault.toast.saving'),
        queueWrite(() => (editId ? update(editId, payload) : add(payload))),
      )
      showSavedItem(saved.id, saved.payload)
      keepLostFields(saved.id, { ...form.value, etaDate: latestDeadline() })
      work.markSaved()
      showToast(t(editId ? 'vault.form.savedEdit' : 'vault.form.savedNew'), { icon: 'success' })
      closePage({ after: 700 })
    } catch (error) {
      locked = false
      showFailure(error, t('vault.toast.saveFailed'))
    }
  }

  return proxyRefs({
    editId,
    loader,
    isReady,
    items,
    form,
    photos,
    tagRows,
    makeupEdits,
    uploads,
    pickDate,
    selectStatus,
    toggleModule,
    addMakeup,
    removeMakeup,
    valuesOf,
    applySmartFill,
    save,
  })
}

export const editorKey: InjectionKey<ReturnType<typeof createEditor>> = Symbol('vault item editor')
export const useEditor = () => inject(editorKey)!
