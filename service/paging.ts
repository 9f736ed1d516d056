import type { Page } from '../src/api/call'

/** The requested page of a list. Pages count from 1; missing or invalid numbers give the first page. */
export function pageOf<Item>(
  items: readonly Item[],
  { page, limit }: { page?: number | string; limit?: number | string },
  defaultLimit = 10,
): Page<Item> {
  const size = Number(limit) >= 1 ? Number(limit) : defaultLimit
  const start = Number(page) >= 1 ? (Number(page) - 1) * size : 0
  return { total: items.length, list: items.slice(start, start + size) }
}
