import { isLoginMissing, type Envelope } from '@/api/errors'
import type { Page, PageQuery } from '@/api/call'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useLoader } from '@/utils/async/loader'

/** Loads all entries with one request. They stay if a reload fails. */
export function useWholeList<Entry>(
  request: (query: PageQuery) => Promise<Envelope<Page<Entry>>>,
  onData?: () => void,
) {
  return useLoader(async () => (await request({ page: 1, limit: 1000 })).data.list, {
    onData,
    onError(error) {
      if (!isLoginMissing(error)) showFailure(error, t('common.fail'))
    },
  })
}

/** Loads a number that only counts above 0. Any other response leaves the previous one. */
export const usePositiveNumber = (
  request: () => Promise<Envelope<number>>,
  onData?: (value: number) => void,
) =>
  useLoader(
    async () => {
      const value = Number((await request()).data)
      if (!Number.isFinite(value) || value <= 0) throw new Error('no positive number')
      return value
    },
    { onData },
  )
