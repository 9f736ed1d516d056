import { call, uploadImage } from '../call'

export interface TileProduct {
  productId: string
  priceCents: number
  tiles: number
  /** Extra tiles on top of `tiles`. */
  bonus: number
}

export const wa = {
  getBalance: call<{ balance?: number; todayUsed?: number } | null>()('GET /wa/balance'),
  getProducts: call<TileProduct[]>()('GET /wa/products'),
  getCheckin: call<{ checkedIn?: boolean } | null>()('GET /wa/checkin'),
  checkin: call<{ amount?: number } | null>()('POST /wa/checkin'),
  getTasks: call()('GET /wa/tasks'),
  getTaskDetail: call()('GET /wa/tasks/{taskId}'),
  getCompletedTasks: call()('GET /wa/tasks/completed'),
  getShareReward: call()('GET /wa/tasks/share-reward'),
  submitTask: call()('POST /wa/tasks/{taskId}/submission'),
  uploadTaskImage: uploadImage('POST /wa/tasks/file'),
  getTransactions: call()('GET /wa/transactions'),
}
