import { reactive, readonly } from 'vue'
import { systemLanguage } from '@/platform/host'
import { readStorage, writeStorage } from '@/platform/storage'
import { emitAppEvent } from '@/shell/events'
import { showToast } from '@/shell/toast'
import { loadTexts, startTexts, t, type Language } from '@/texts'

export const availableLocales: { code: Language; name: string }[] = [
  { code: 'zh-CN', name: '简体中文' },
  { code: 'zh-TW', name: '繁體中文' },
  { code: 'en-US', name: 'English' },
  { code: 'ja-JP', name: '日本語' },
  { code: 'ko-KR', name: '한국어' },
  { code: 'ru-RU', name: 'Русский' },
]

const state = reactive({ locale: 'zh-CN' as Language })

/** Maps any language tag to one of the six languages. */
export function normalizeLocale(tag: unknown): Language {
  const parts = typeof tag === 'string' ? tag.trim().replaceAll('_', '-').toLowerCase().split('-') : []
  if (parts[0] === 'zh')
    return parts.some(part => ['hant', 'tw', 'hk', 'mo'].includes(part)) ? 'zh-TW' : 'zh-CN'
  return availableLocales.find(({ code }) => code.slice(0, 2) === parts[0])?.code ?? 'zh-CN'
}

function setLocale(locale: Language) {
  state.locale = locale
  writeStorage('locale', locale)
  document.documentElement.lang = locale
}

export const localeStore = {
  state: readonly(state),
  /** Switches the language once its texts have loaded. Returns whether it did; a failure is shown here. */
  async changeLocale(tag: string): Promise<boolean> {
    const locale = normalizeLocale(tag)
    try {
      if (!(await loadTexts(locale))) return false
    } catch {
      showToast(t('common.languageFailed'), { icon: 'error' })
      return false
    }
    setLocale(locale)
    emitAppEvent('locale-change', locale)
    return true
  },
  /** Starts in the stored language, else the device's. Requests carry it even before the texts have loaded. */
  initLocale() {
    setLocale(normalizeLocale(readStorage('locale') || systemLanguage()))
    return startTexts(state.locale)
  },
}
