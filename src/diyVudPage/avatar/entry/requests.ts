import { api } from '@/api'
import type { Id } from '@/api/call'
import { readAfterWrites } from '@/features/vault/data/write-queue'

export const fetchPlan = async (id: Id) => (await api.createVud.getPlanDetail(id)).data

/** Waits for a watch that is being saved, since the record says whether it is watched. */
export const fetchGoods = (id: Id) =>
  readAfterWrites(async () => (await api.createVud.getItemDetail(id)).data)
