import { availableLocales } from '@/store/locale'

/** The first six are the interface languages. Tables of card words have their columns in this order. */
export const storyLanguages = [
  ...availableLocales,
  { code: 'de-DE', name: 'Deutsch' },
  { code: 'fr-FR', name: 'Français' },
  { code: 'pt-PT', name: 'Português' },
  { code: 'vi-VN', name: 'Tiếng Việt' },
  { code: 'th-TH', name: 'ไทย' },
] as const

export type StoryLanguage = (typeof storyLanguages)[number]['code']

/** The native name; an unknown code is returned as it is. */
export const languageName = (code?: string | null): string =>
  storyLanguages.find(language => language.code === code)?.name ?? code ?? ''

/** The story language for a code in any spelling and of any region, such as `zh_Hant_HK` or `pt-BR`. */
export function matchStoryLanguage(code?: string | null): StoryLanguage | undefined {
  const lower = code?.toLowerCase() ?? ''
  if (lower.startsWith('zh')) return /tw|hk|mo|hant/.test(lower) ? 'zh-TW' : 'zh-CN'
  return storyLanguages.find(language => lower.startsWith(language.code.slice(0, 2)))?.code
}
