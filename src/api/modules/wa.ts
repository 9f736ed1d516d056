import { call, uploadImage } from '../call'

export const wa = {
  getBalance: call()('GET /wa/balance'),
  getProducts: call()('GET /wa/products'),
  getCheckin: call()('GET /wa/checkin'),
  checkin: call()('POST /wa/checkin'),
  getTasks: call()('GET /wa/tasks'),
  getTaskDetail: call()('GET /wa/tasks/{taskId}'),
  getCompletedTasks: call()('GET /wa/tasks/completed'),
  getShareReward: call()('GET /wa/tasks/share-reward'),
  submitTask: call()('POST /wa/tasks/{taskId}/submission'),
  uploadTaskImage: uploadImage('POST /wa/tasks/file'),
  getTransactions: call()('GET /wa/transactions'),
}
