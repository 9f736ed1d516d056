import { showToast } from '@/shell/toast'
import { localeStore } from '@/store/locale'
import { t } from '@/texts'

/** For a menu of the languages: changes to the chosen one, unless it is the current one, and says so. */
export async function chooseLanguage(code: string) {
  if (code === localeStore.state.locale) return
  if (await localeStore.changeLocale(code)) showToast(t('common.success'), { icon: 'success' })
}
