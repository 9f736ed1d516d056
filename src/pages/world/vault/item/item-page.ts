import { computed, proxyRefs } from 'vue'
import { api } from '@/api'
import type { VaultStatus } from '@/api/modules/vault'
import { agentIdOf } from '@/features/doll/doll'
import type { PickDate } from '@/features/vault/model/dates'
import { sameId, type VaultItem } from '@/features/vault/model/item'
import { hideDeletedItem, vaultLists } from '@/features/vault/data/item-lists'
import { useVaultCategories, useVaultLoader } from '@/features/vault/data/loaders'
import { dollCategory, vaultStatusLabel } from '@/features/vault/model/options'
import { fetchVaultItem, fetchVaultItems } from '@/features/vault/data/requests'
import { changeVaultStatus, statusAffectsEta, withDeadline } from '@/features/vault/data/status-change'
import { queueWrite } from '@/features/vault/data/write-queue'
import { askConfirm } from '@/shell/dialogs'
import { withLoading } from '@/shell/loading'
import { useClosePage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure, succeeds } from '@/utils/app/failure'
import { useLoader } from '@/utils/async/loader'
import { createOnce, ensureDeleted } from '@/utils/async/write'

const hasAgent = ({ cat, agentId }: VaultItem) => cat === dollCategory && !!agentId

export function useItemPage(id: string, pickDate: PickDate) {
  const closePage = useClosePage()
  const categories = useVaultCategories()
  const agents = useLoader(async () => (await api.agent.getAgentList()).data)
  const loader = useVaultLoader(
    async () => {
      const [item, all] = await Promise.all([fetchVaultItem(id), fetchVaultItems()])
      return { item, all }
    },
    ({ item }) => {
      vaultLists().all.keep(item)
      if (hasAgent(item)) void agents.load()
    },
  )
  let deleted = false

  const item = computed(() => loader.data?.item)
  const owners = computed(
    () =>
      item.value?.dollIds.flatMap(owner =>
        loader.data!.all.filter(({ id, cat }) => cat === dollCategory && sameId(id, owner)),
      ) ?? [],
  )
  /** The stored name serves until the user's dolls arrive, and for a doll that is no longer among them. */
  const linkedAgent = computed(() => {
    if (!item.value || !hasAgent(item.value)) return undefined
    const { agentId, agentName } = item.value
    const agent = agents.data?.find(agent => agentIdOf(agent) === agentId)
    return { agentId, name: agent?.agentName || agentName || t('chat.defaultName'), avatar: agent?.agentLogo }
  })

  function load() {
    if (deleted) return
    void categories.load()
    void loader.load()
  }

  async function applyStatus(status: VaultStatus, deadline: string) {
    const before = item.value!
    try {
      await changeVaultStatus(before, status, deadline, fields =>
        loader.set({ ...loader.data!, item: { ...item.value!, ...fields } }),
      )
      showToast(t('vault.item.statusChanged', { label: vaultStatusLabel(status) }))
      if (statusAffectsEta(before, status)) load()
    } catch (error) {
      showFailure(error, t('vault.item.statusFailed'))
      load()
    }
  }

  const changeStatus = (status: VaultStatus) =>
    withDeadline(item.value!, status, pickDate, deadline => void applyStatus(status, deadline))

  const sendCopy = createOnce({
    send: api.vault.copyItem,
    list: () => fetchVaultItems(),
    isAlike: ({ name }) => name.includes(item.value!.name),
  })

  async function copy() {
    const content = t('vault.item.copyConfirm', { name: item.value!.name })
    if (!(await askConfirm({ title: t('vault.item.copyTitle'), content, tone: 'gold' }))) return
    const copying = queueWrite(() => sendCopy(id))
    if (await succeeds(withLoading('', copying), t('vault.item.copyFailed')))
      showToast(t('vault.item.copied'))
  }

  async function remove() {
    const confirmed = await askConfirm({
      title: t('vault.item.deleteTitle'),
      content: t('vault.item.deleteConfirm', { name: item.value!.name }),
      confirmText: t('common.delete'),
      tone: 'danger',
    })
    if (!confirmed) return
    const deletion = queueWrite(() => ensureDeleted(() => api.vault.deleteItem(id)))
    if (!(await succeeds(withLoading('', deletion), t('vault.item.deleteFailed')))) return
    deleted = true
    hideDeletedItem(id)
    showToast(t('vault.item.deleted'))
    closePage({ after: 600 })
  }

  return proxyRefs({ loader, categories, item, owners, linkedAgent, load, changeStatus, copy, remove })
}
