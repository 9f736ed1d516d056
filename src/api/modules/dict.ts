import { call } from '../call'

export const dict = {
  getDictDataByType: call()('GET /admin/dict/data/type/{dictType}'),
}
