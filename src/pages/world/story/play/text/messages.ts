import type { Id } from '@/api/call'
import type { StoryMessage } from '@/api/modules/story-reader'
import type { CardPanel } from '@/features/story/markup/entries'
import type { NarrationParagraph } from '@/features/story/narration/parser'

export type NarrationItem = { kind: 'para'; para: NarrationParagraph } | { kind: 'panel'; panel: CardPanel }

/** For each panel id, the values with which it was shown last, as JSON. */
export type ShownPanels = ReadonlyMap<string, string>

export interface StoryMessageView {
  key: string
  id?: Id | null
  role: 'user' | 'narration'
  content: string
  /** The user may act on it. */
  editable: boolean
  /** Its text may be edited: any narration, but only the last of the user's turns. */
  canEdit: boolean
  undelivered?: boolean
  versionCount: number
  versionIndex: number
  items: NarrationItem[]
  panelsBefore: ShownPanels
}

export const messageKey = ({ id }: StoryMessage, index: number) =>
  id == null || id === '' ? `local-${index}` : String(id)

/** The index of the narration that a response has added or changed, or -1. */
export function findGeneratedMessage(before: StoryMessage[], after: StoryMessage[]): number {
  const added = after.findLastIndex(({ role }, index) => role !== 'user' && index >= before.length)
  if (added >= 0) return added
  const contents = new Map(before.map(({ id, content }) => [String(id ?? ''), content ?? '']))
  return after.findLastIndex(
    ({ id, role, content }) => role !== 'user' && (!id || contents.get(String(id)) !== (content ?? '')),
  )
}

/** Differs for two lists when the last narration is another one or was rewritten. */
export function lastNarrationOf(messages: StoryMessage[]): string {
  const index = messages.findLastIndex(({ role }) => role !== 'user')
  return JSON.stringify([index, messages[index]?.id, messages[index]?.content])
}

/** Drops the hidden panels and those that repeat their last values. A list that loses nothing is returned itself. */
export function withoutRepeatedPanels(
  items: NarrationItem[],
  before: ShownPanels,
  hiddenIds: readonly string[],
) {
  let shown = before
  const kept = items.filter(item => {
    if (item.kind !== 'panel') return true
    const id = item.panel.id || 'card'
    const values = JSON.stringify(item.panel.values)
    if (hiddenIds.includes(id) || shown.get(id) === values) return false
    shown = new Map(shown).set(id, values)
    return true
  })
  return { items: kept.length === items.length ? items : kept, shown }
}
