import type { SmartFillValues } from '@/api/modules/vault'
import { fillSection } from '@/features/vault/model/form'
import type { VaultMakeupEntry } from '@/features/vault/model/item'
import { computeMakeupProgress } from '@/features/vault/model/makeup'
import type { Amount } from '@/features/vault/model/money'
import { toPaths, toPhotos, type Photo } from './photos'

type Entry = VaultMakeupEntry<Amount>

export interface MakeupEntryEdit extends Omit<Entry, 'from' | 'album' | 'days'> {
  key: number
  finishDate: string
  photos: Photo[]
}

let lastKey = 0

const emptyEdit = (): MakeupEntryEdit => ({
  key: ++lastKey,
  artist: '',
  finishDate: '',
  to: '',
  duration: '',
  full: '',
  fullPaid: true,
  deposit: '',
  depositPaid: true,
  balance: '',
  balancePaid: false,
  shipping: '',
  shippingPaid: true,
  current: false,
  photos: [],
})

export const createMakeupEdit = ({ from, album = [], ...fields }: Partial<Entry>): MakeupEntryEdit =>
  fillSection(emptyEdit(), { ...fields, finishDate: from, photos: toPhotos(album) })

/** An entry kept over a reload, after which keys start anew and local files are gone. */
export function restoreMakeupEdit(edit: MakeupEntryEdit): MakeupEntryEdit {
  lastKey = Math.max(lastKey, edit.key)
  return { ...edit, photos: toPhotos(toPaths(edit.photos).filter(Boolean)) }
}

export const progressOf = ({ finishDate, duration }: MakeupEntryEdit) =>
  computeMakeupProgress({ from: finishDate, duration })

export const toMakeupEntry = (edit: MakeupEntryEdit): Entry => ({
  ...edit,
  artist: edit.artist.trim(),
  from: edit.finishDate,
  days: progressOf(edit).days,
  album: toPaths(edit.photos),
})

/** The first remaining entry takes over as the current one. */
export function withoutMakeup(edits: MakeupEntryEdit[], removed: MakeupEntryEdit): MakeupEntryEdit[] {
  const rest = edits.filter(edit => edit !== removed)
  return rest.map((edit, index) => (removed.current && !index ? { ...edit, current: true } : edit))
}

// prettier-ignore
const proposableKeys = ['artist', 'finishDate', 'duration', 'full', 'fullPaid', 'deposit', 'depositPaid', 'balance', 'balancePaid', 'shipping', 'shippingPaid']

/** Such as the one with which a new section starts. */
const isUntouched = (edit: MakeupEntryEdit) =>
  JSON.stringify(edit) === JSON.stringify({ ...emptyEdit(), key: edit.key, current: edit.current })

/** Appends smart fill's entries. The first one marked current takes the mark; else it goes to the first if free. */
export function withProposedMakeups(base: MakeupEntryEdit[], proposed: SmartFillValues[]): MakeupEntryEdit[] {
  const marked = proposed.findIndex(({ current }) => current === true)
  const filled = base.filter(edit => !isUntouched(edit))
  const kept = marked < 0 ? filled : filled.map(edit => ({ ...edit, current: false }))
  const currentIndex = kept.some(({ current }) => current) ? -1 : Math.max(0, marked)
  const added = proposed.map((values, index) =>
    fillSection(emptyEdit(), {
      ...Object.fromEntries(proposableKeys.map(key => [key, values[key]])),
      current: index === currentIndex,
    }),
  )
  return [...kept, ...added]
}
