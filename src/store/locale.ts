import { reactive, readonly } from 'vue'
import { systemLanguage } from '@/platform/host'
import { readStorage, writeStorage } from '@/platform/storage'
import { emitAppEvent } from '@/shell/events'
import { loadTexts, type Language } from '@/texts'

export const availableLocales: { code: Language; name: string }[] = [
  { code: 'zh-CN', name: '简体中文' },
  { code: 'zh-TW', name: '繁體中文' },
  { code: 'en-US', name: 'English' },
  { code: 'ja-JP', name: '日本語' },
  { code: 'ko-KR', name: '한국어' },
  { code: 'ru-RU', name: 'Русский' },
]

const state = reactive({ locale: 'zh-CN' as Language })

/** Any language tag to one of the six languages. */
export function normalizeLocale(tag: unknown): Language {
  const parts = typeof tag === 'string' ? tag.trim().replaceAll('_', '-').toLowerCase().split('-') : []
  if (parts[0] === 'zh')
    return parts.some(part => ['hant', 'tw', 'hk', 'mo'].includes(part)) ? 'zh-TW' : 'zh-CN'
  return availableLocales.find(({ code }) => code.slice(0, 2) === parts[0])?.code ?? 'zh-CN'
}

async function changeLocale(tag: string) {
  const locale = normalizeLocale(tag)
  if (!(await loadTexts(locale))) return // a later choice has overtaken this one
  state.locale = locale
  writeStorage('locale', locale)
  document.documentElement.lang = locale
  emitAppEvent('locale-change', locale)
}

export const localeStore = {
  state: readonly(state),
  /** Shows the app in this language as soon as its texts are here. */
  changeLocale,
  /** The language chosen before, else the device's. */
  initLocale: () => changeLocale(readStorage<string>('locale') || systemLanguage()),
}
