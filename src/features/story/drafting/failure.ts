import { isRefusal } from '@/api/errors'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'

/** `fault` says what is wrong with the user's text, which only an answer of the service can tell. */
export const showDraftingFailure = (error: unknown, fault: string) =>
  showFailure(error, error && !isRefusal(error) ? t('common.networkError') : fault)
