/** The vault's vocabularies. Stored values are the same in every language; only their labels are translated. */
import {
  CircleCheck,
  CircleUserRound,
  Eye,
  Info,
  JapaneseYen,
  LayoutGrid,
  Mail,
  PenLine,
  PersonStanding,
  Scissors,
  Settings,
  Share2,
  Shirt,
  Smile,
  Tags,
  Truck,
} from 'lucide-vue-next'
import type { Component } from 'vue'
import type { VaultCategory, VaultStatus } from '@/api/modules/vault'
import { t } from '@/texts'
import { parseDateOnly } from './dates'
import { needsDeadline } from './deadline'

export interface Vocabulary {
  values: string[]
  /** A value outside the table is shown as it is stored. */
  label(value: string): string
  choices(): { id: string; text: string }[]
}

/** `keys` maps each stored value, in display order, to the last part of its text key. */
export function vocabulary(textOf: (key: string) => string, keys: Record<string, string>): Vocabulary {
  const values = Object.keys(keys)
  const label = (value: string) => (values.includes(value) ? textOf(keys[value]) : value)
  return { values, label, choices: () => values.map(id => ({ id, text: label(id) })) }
}

export const vaultMakingTypes = vocabulary(key => t(`vault.form.type.${key}`), {
  代工: 'outsource',
  团做: 'group',
  材料包: 'kit',
  自制: 'diy',
})
export const vaultPayMethods = vocabulary(key => t(`vault.form.method.${key}`), {
  转账: 'transfer',
  微信: 'wechat',
  闲鱼: 'xianyu',
  淘宝: 'taobao',
  小红书: 'xiaohongshu',
  免费: 'free',
  抖音: 'douyin',
})
export const vaultSalePlatforms = vocabulary(key => t(`vault.form.platform.${key}`), {
  闲鱼: 'xianyu',
  淘宝: 'taobao',
  小红书: 'xiaohongshu',
  抖音: 'douyin',
  微信: 'wechat',
  QQ群: 'qqGroup',
  线下: 'offline',
  其他: 'other',
})
export const vaultMakingSteps = () =>
  ['ordered', 'making', 'tail', 'done'].map((step, id) => ({ id, text: t(`vault.item.step.${step}`) }))

export const vaultModules = {
  购买: { key: 'buy', glyph: JapaneseYen },
  妆容: { key: 'makeup', glyph: PenLine },
  制作: { key: 'make', glyph: Settings },
  出手: { key: 'sell', glyph: Share2 },
}
export type VaultModule = keyof typeof vaultModules
export const vaultModuleLabel = (module: VaultModule) => t(`vault.module.${vaultModules[module].key}`)

export const vaultStatuses: Record<VaultStatus, { color: string; background: string; glyph: Component }> = {
  own: { color: '#5E9A66', background: '#E3EFDD', glyph: CircleCheck },
  ship: { color: '#B98A38', background: '#F6E8CF', glyph: Truck },
  make: { color: '#7563AE', background: '#EAE6F4', glyph: Settings },
  post: { color: '#5E7689', background: '#E4ECF3', glyph: Mail },
  tail: { color: '#D27069', background: '#F7DCD8', glyph: JapaneseYen },
  unsold: { color: '#B87847', background: '#F5E4D8', glyph: Share2 },
  sold: { color: '#8A6F91', background: '#EEE7F0', glyph: CircleCheck },
}
export const statusKeys = Object.keys(vaultStatuses) as VaultStatus[]

/** The service may know a status that this version does not. */
export const statusStyle = (status: VaultStatus) =>
  vaultStatuses[status] ?? { color: '#8C8071', background: '#EFE9DF', glyph: Info }
export const vaultStatusLabel = (status: VaultStatus) =>
  statusKeys.includes(status) ? t(`vault.status.${status}`) : (status ?? '')

/** The label, with the deadline for a status that has one. */
export function vaultStatusText({ st, etaDate }: { st: VaultStatus; etaDate: string }): string {
  const label = vaultStatusLabel(st)
  const deadline = needsDeadline(st) && parseDateOnly(etaDate)
  if (!deadline) return label
  return t('vault.status.deadline', { label, month: deadline.getMonth() + 1, day: deadline.getDate() })
}

export const dollCategory = '娃娃'
export const otherCategory = '其他'

const builtinCategories = new Map([
  [dollCategory, { key: 'doll', glyph: CircleUserRound, tone: '#DCCBB6,#BBA17E' }],
  ['娃头', { key: 'head', glyph: Smile, tone: '#DED1C3,#BFA991' }],
  ['娃体', { key: 'body', glyph: PersonStanding, tone: '#E2DACB,#C3B79F' }],
  ['头发', { key: 'hair', glyph: Scissors, tone: '#CFD4DA,#A7B0BC' }],
  ['眼珠', { key: 'eyes', glyph: Eye, tone: '#D9C7C2,#B79B9F' }],
  ['娃衣', { key: 'clothes', glyph: Shirt, tone: '#CFD4C4,#A9B498' }],
  [otherCategory, { key: 'other', glyph: LayoutGrid, tone: '#E6CFC9,#C89AA0' }],
])
export const builtinVaultCategories = [...builtinCategories.keys()]

// prettier-ignore
export const vaultCategoryPalette = ['#C08A5A', '#C97F6E', '#A98CC0', '#7FA391', '#6E93B8', '#C58BA6', '#B0A377', '#8C8071']
// prettier-ignore
const customTones = ['#D8CDE2,#AC9CC0', '#CBDCD8,#95B4AE', '#E4D6BC,#C0A473', '#DCC9C1,#B79486', '#C9D6E2,#9AAEC2', '#E2D2D9,#BE9AA9']

function pickByName(list: string[], name: string): string {
  const hash = name.split('').reduce((hash, unit) => (31 * hash + unit.charCodeAt(0)) % 100_000, 0)
  return list[hash % list.length]
}

export function vaultCategoryLabel(name: string): string {
  const builtin = builtinCategories.get(name)
  return builtin ? t(`vault.cat.${builtin.key}`) : name
}

export const vaultCategoryGlyph = (name: string): Component => builtinCategories.get(name)?.glyph ?? Tags

export const vaultCategoryTone = (name: string) =>
  `linear-gradient(160deg,${builtinCategories.get(name || dollCategory)?.tone ?? pickByName(customTones, name)})`

export const vaultCategoryList = (custom: readonly VaultCategory[]): string[] => [
  ...new Set([...builtinVaultCategories, ...custom.map(({ name }) => name).filter(Boolean)]),
]

/** Empty for a built-in category. */
export function customCategoryColor(name: string, custom: readonly VaultCategory[]): string {
  if (!name || builtinCategories.has(name)) return ''
  return custom.find(category => category.name === name)?.color || pickByName(vaultCategoryPalette, name)
}
