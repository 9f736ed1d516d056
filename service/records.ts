import type { Id } from '../src/api/call'
import { Refusal } from './service'

/** Refuses the request when the list has no such entry. */
export function byId<Entry extends { id: Id }>(list: Entry[], id: string): Entry {
  const entry = list.find(entry => String(entry.id) === id)
  if (!entry) throw new Refusal(404, '记录不存在或已删除')
  return entry
}

export const remove = (list: { id: Id }[], id: string) => void list.splice(list.indexOf(byId(list, id)), 1)
