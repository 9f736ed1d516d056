import { showToast } from '@/shell/toast'
import { localeStore } from '@/store/locale'
import { t } from '@/texts'

/** Changes the app's language and confirms it with a toast. */
export async function chooseLanguage(code: string) {
  if (code === localeStore.state.locale) return
  if (await localeStore.changeLocale(code)) showToast(t('common.success'), { icon: 'success' })
}
