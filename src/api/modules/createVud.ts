import { call } from '../call'
import { avatarCalls } from './avatar'

export const createVud = {
  ...avatarCalls,
  getPlans: call()('POST /bjd/plans'),
  getPlanScales: call()('GET /bjd/plans/scales'),
  getPlanDetail: call()('GET /bjd/plans/detail/{planId}'),
  getPlanUpdates: call()('GET /bjd/plans/{planId}/updates'),
  submitPlanFeedback: call()('POST /bjd/plans/feedback'),
  submitPlanEntry: call()('POST /bjd/plans/submission'),
  getMyPlanSubmissions: call()('GET /bjd/plans/submission/mine'),
  getItems: call()('POST /bjd/items'),
  getItemCategories: call()('GET /bjd/items/categories'),
  getItemScales: call()('GET /bjd/items/scales'),
  getItemDetail: call()('GET /bjd/items/detail/{itemId}'),
  toggleItemFavorite: call()('POST /bjd/items/{itemId}/favorite'),
  submitItemEntry: call()('POST /bjd/items/submission'),
  getMyItemSubmissions: call()('GET /bjd/items/submission/mine'),
}
