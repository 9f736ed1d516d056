import { call } from '../call'

export const dict = {
  getDictDataByType: call<{ key: string; name: string }[] | null>({ strict: true })(
    'GET /admin/dict/data/type/{dictType}',
  ),
}
