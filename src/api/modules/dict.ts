/*
 * Looks up the entries of one dictionary type as key and name pairs.
 */
import { listCall } from '../call'

export const dict = {
  getDictDataByType: listCall<{ key: string; name: string }>({ strict: true })(
    'GET /admin/dict/data/type/{dictType}',
  ),
}
