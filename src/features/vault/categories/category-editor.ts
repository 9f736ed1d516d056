import { proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import type { VaultCategory } from '@/api/modules/vault'
import { askConfirm } from '@/shell/dialogs'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { succeeds } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { ensureDeleted, sendOnce } from '@/utils/async/write'
import type { VaultCategories } from '../data/loaders'
import { fetchVaultCategories } from '../data/requests'
import {
  builtinVaultCategories,
  customCategoryColor,
  otherCategory,
  vaultCategoryPalette,
} from '../model/options'

export const categoryNameMax = 5

export interface CategoryDraft {
  name: string
  color: string
}

interface CategoryEvents {
  onCreated(name: string): void
  /** After a rename or a deletion the service has moved the category's items. */
  onMoved(from: string, to: string): void
}

export function useCategoryEditor(categories: VaultCategories, { onCreated, onMoved }: CategoryEvents) {
  const added = ref<CategoryDraft>({ name: '', color: vaultCategoryPalette[0] })
  const edited = ref<CategoryDraft & { id: Id }>()

  const colorOf = ({ name }: VaultCategory) => customCategoryColor(name, categories.list)

  async function reload() {
    await categories.load()
    const taken = categories.list.map(({ color }) => color)
    added.value.color = vaultCategoryPalette.find(color => !taken.includes(color)) ?? vaultCategoryPalette[0]
  }

  function startEdit(category: VaultCategory) {
    edited.value = { id: category.id, name: category.name, color: colorOf(category) }
  }

  async function reset(focusName?: string) {
    added.value.name = ''
    edited.value = undefined
    const focused = categories.list.find(({ name }) => name === focusName)
    if (focused) startEdit(focused)
    await reload()
  }

  function isValid(name: string, ownId?: Id): boolean {
    const others = categories.list.filter(({ id }) => id !== ownId).map(other => other.name)
    if (!name) showToast(t('vault.category.nameRequired'))
    else if ([...builtinVaultCategories, ...others].includes(name)) showToast(t('vault.category.duplicate'))
    else return true
    return false
  }

  /** True when it was saved. */
  const write = exclusive((request: () => Promise<unknown>) =>
    succeeds(withLoading(t('vault.toast.saving'), request().then(reload)), t('vault.toast.saveFailed')),
  )

  const create = sendOnce({
    send: async (draft: CategoryDraft) => !!(await api.vault.createCategory(draft)),
    find: async ({ name }) => (await fetchVaultCategories()).some(other => other.name === name) || undefined,
  })

  async function addCategory() {
    const name = added.value.name.trim()
    if (!isValid(name) || !(await write(() => create({ ...added.value, name })))) return
    added.value.name = ''
    onCreated(name)
  }

  async function saveCategory(category: VaultCategory) {
    const { color } = edited.value!
    const name = edited.value!.name.trim()
    if (!isValid(name, category.id)) return
    const changed = name !== category.name || color !== colorOf(category)
    if (changed && !(await write(() => api.vault.updateCategory(category.id, { name, color })))) return
    edited.value = undefined
    if (name !== category.name) onMoved(category.name, name)
  }

  async function removeCategory({ id, name, itemCount: count }: VaultCategory) {
    const confirmed = await askConfirm({
      title: t('vault.category.deleteTitle'),
      content: t(count ? 'vault.category.deleteWithItems' : 'vault.category.deleteConfirm', { name, count }),
      confirmText: t('vault.category.delete'),
      tone: 'danger',
    })
    if (!confirmed || !(await write(() => ensureDeleted(() => api.vault.deleteCategory(id))))) return
    if (edited.value?.id === id) edited.value = undefined
    onMoved(name, otherCategory)
  }

  return proxyRefs({ added, edited, colorOf, reset, startEdit, addCategory, saveCategory, removeCategory })
}
