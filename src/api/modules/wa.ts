import { call, listCall, pageCall, uploadImage, type Id, type PageQuery } from '../call'

export interface TileBalance {
  balance?: number
  /** Recharged and spent in this calendar month. */
  monthIn?: number
  monthOut?: number
  todayUsed?: number
}

export interface TileProduct {
  /** Names the pack on every channel, Apple's included. */
  productId: string
  priceCents: number
  tiles: number
  /** Extra tiles on top of `tiles`. */
  bonus: number
}

export type TileTransactionType =
  'RECHARGE' | 'CHAT' | 'GIFT' | 'TASK_REWARD' | 'SHARE_REWARD' | (string & {})

export interface TileTransaction {
  id: Id
  type: TileTransactionType
  title?: string | null
  /** Above 0 credited, otherwise spent. */
  amount: number
  balanceAfter: number
  createTime?: string | null
  payChannel?: string | null
  remark?: string | null
}

export interface CheckinStatus {
  checkedIn?: boolean
  /** Granted by today's check-in, the member's multiplier included. */
  amount?: number
  multiplier?: number
  balance?: number
}

export interface ShareRewardStatus {
  todayAmount?: number
  dailyCap?: number
  /** New people who came through the user's shares today. */
  todayCount?: number
  totalAmount?: number
}

/** Any other text marks a daily task. */
export type TaskRepeatCycle = 'ONCE' | 'WEEKLY' | (string & {})
export type TaskSubmissionStatus = 'NONE' | 'PENDING' | 'APPROVED' | 'REJECTED'

export interface TileTask {
  id: Id
  title: string
  description?: string | null
  rewardAmount?: number
  repeatCycle?: TaskRepeatCycle | null
  /** Approved completions in the current day or week, and the most allowed. */
  periodDone?: number | null
  periodLimit?: number | null
  submissionStatus?: TaskSubmissionStatus | null
  expired?: boolean
  startTime?: string | null
  endTime?: string | null
  imageUrls?: string[] | null
  linkUrl?: string | null
  linkLabel?: string | null
  /** Copied before the link opens. */
  linkCopyText?: string | null
  reviewRemark?: string | null
  submittedContent?: string | null
  submittedImageUrls?: string[] | null
}

export interface TaskSubmission {
  content: string
  imageUrls: string[]
}

export interface CompletedTaskRecord {
  id: Id
  taskTitle: string
  rewardAmount?: number
  content?: string | null
  imageUrls?: string[] | null
  reviewTime?: string | null
  submitTime?: string | null
}

export const wa = {
  getBalance: call<TileBalance | null>()('GET /wa/balance'),
  getProducts: listCall<TileProduct>()('GET /wa/products'),
  getCheckin: call<CheckinStatus | null>()('GET /wa/checkin'),
  checkin: call<CheckinStatus | null>({ strict: true })('POST /wa/checkin', () => ({})),
  getTasks: listCall<TileTask>()('GET /wa/tasks'),
  getTaskDetail: call<TileTask | null>()('GET /wa/tasks/{taskId}'),
  getCompletedTasks: pageCall<CompletedTaskRecord>()('GET /wa/tasks/completed'),
  getShareReward: call<ShareRewardStatus | null>()('GET /wa/tasks/share-reward'),
  submitTask: call<void, TaskSubmission>()('POST /wa/tasks/{taskId}/submission'),
  uploadTaskImage: uploadImage('POST /wa/tasks/file'),
  getTransactions: pageCall<TileTransaction, PageQuery & { type?: TileTransactionType }>()(
    'GET /wa/transactions',
  ),
}
