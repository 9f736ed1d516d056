import { beforeEach, expect, test } from 'vitest'
import { nextTick, ref } from 'vue'
import type { VaultItemRecord } from '@/api/modules/vault'
import { normalizeVaultItem } from '@/features/vault/model/item'
import { removeStorage } from '@/platform/storage'
import { useBrowse } from './browse'

beforeEach(() => removeStorage('vaultOverviewPreference:guest'))

const records: VaultItemRecord[] = [
  { id: 'a', status: 'tail', etaDays: 5, fullFen: 100, category: '娃衣', tags: { 成色: 'xAbx' } },
  { id: 'b', status: 'own', making: { depositFen: 900 }, dolls: [{ id: 1, name: 'AB' }] },
  { id: 'c', status: 'post', etaDays: -2, fullFen: 100 },
  { id: 'd', status: 'ship', etaDays: 10_000, fullFen: 500 },
  { id: 'e', status: 'sold', category: '娃衣', note: 'ab' },
]

function setUp(pinned: string[] = []) {
  const items = ref(records.map(normalizeVaultItem))
  const browse = useBrowse({ items, categoryNames: ref(['娃衣']), pinnedIds: ref(pinned) })
  return { items, browse, shown: () => browse.filtered.map(({ key }) => key).join('') }
}

test.each([
  ['time', [], 'abcd'],
  ['duration', [], 'cabd'],
  ['price', [], 'bdac'],
  ['price', ['c', 'd'], 'dcba'],
] as const)('sorted by %s with the pins %j: %s', (sort, pinned, order) => {
  const { browse, shown } = setUp([...pinned])
  browse.preferences.sort = sort
  expect(shown()).toBe(order)
})

test('a status still filters after its chip has gone; a new tab keeps only the keyword and the category', () => {
  const { items, browse, shown } = setUp()
  browse.keyword = ' ab '
  expect([shown(), browse.hasActiveFilters]).toEqual(['ab', false])
  Object.assign(browse, { stFilter: 'tail', catFilter: '娃衣' })
  items.value[0].st = 'own'
  expect([shown(), browse.statusChips]).toEqual(['', [{ key: 'own', count: 2 }]])
  browse.group = 'swap'
  expect([shown(), browse.catFilter]).toEqual(['e', '娃衣'])
})

test('the next visit starts with the same sort', async () => {
  setUp().browse.cycleSort()
  await nextTick()
  expect(setUp().shown()).toBe('cabd')
})
