import type { Id } from '../src/api/call'
import type { Line } from './language'
import { Refusal } from './service'

/** Refuses the request when the list has no such entry. */
export function byId<Entry extends { id: Id }>(
  list: Entry[],
  id: Id,
  refusal: Line = { zh: '记录不存在或已删除', en: 'This no longer exists' },
): Entry {
  const entry = list.find(entry => String(entry.id) === String(id))
  if (!entry) throw new Refusal(404, refusal)
  return entry
}

export function removeEntry<Entry>(list: Entry[], entry: Entry) {
  if (list.includes(entry)) list.splice(list.indexOf(entry), 1)
}

export const remove = (list: { id: Id }[], id: string) => removeEntry(list, byId(list, id))

/** The choice at `index`, starting over after the last. */
export const pick = <Choice>(choices: readonly Choice[], index: number) => choices[index % choices.length]
