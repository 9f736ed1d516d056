import { call, transcribe, uploadImage, type Id } from '../call'

export const vault = {
  overview: call()('GET /vault/overview'),
  items: call()('GET /vault/items'),
  todo: call()('GET /vault/items/todo'),
  item: call()('GET /vault/items/{id}'),
  createItem: call()('POST /vault/items'),
  updateItem: call()('PUT /vault/items/{id}'),
  deleteItem: call()('DELETE /vault/items/{id}'),
  copyItem: call()('POST /vault/items/{id}/copy'),
  moveItem: call()('POST /vault/items/{id}/move', (dollIds: Id[]) => ({ dollIds })),
  changeStatus: call()('PUT /vault/items/{id}/status', (status: string, etaDate: string = '') => ({
    status,
    etaDate,
  })),
  changeCategory: call()('PUT /vault/items/{id}/category', (category: string) => ({ category })),
  parseForm: call()('POST /vault/form/parse'),
  transcribeFormAudio: transcribe('POST /vault/form/transcribe'),

  dolls: call()('GET /vault/dolls'),
  createDoll: call()('POST /vault/dolls'),
  updateDoll: call()('PUT /vault/dolls/{id}'),
  categories: call()('GET /vault/categories'),
  createCategory: call()('POST /vault/categories'),
  updateCategory: call()('PUT /vault/categories/{id}'),
  deleteCategory: call()('DELETE /vault/categories/{id}'),

  watchlist: call()('GET /vault/watchlist'),
  watchByPlan: call()('GET /vault/watchlist/plan/{planId}'),
  createWatch: call()('POST /vault/watchlist'),
  updateWatch: call()('PUT /vault/watchlist/{id}'),
  deleteWatch: call()('DELETE /vault/watchlist/{id}'),
  importWatch: call()('POST /vault/watchlist/{id}/import'),

  signImages: call<Record<string, string>>()('POST /vault/image/sign', (paths: string[]) => ({ paths })),
  uploadImage: uploadImage('POST /vault/upload', (itemId?: Id) => ({ itemId })),
  covers: call()('GET /vault/covers'),
  /** No doll means the whole vault; no image takes the cover away. */
  setCover: call()(
    'PUT /vault/cover',
    ({ dollItemId = 0, image = '' }: { dollItemId?: number; image?: string }) => ({ dollItemId, image }),
  ),
}
