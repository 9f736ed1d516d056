import { readonly, ref } from 'vue'
import { nativePlugin } from '@/platform/host'
import { readStorage, writeStorage } from '@/platform/storage'
import { emitAppEvent } from '@/shell/events'

export type Theme = 'day' | 'night'

const current = ref<Theme>('day')
/** The theme on screen. Styles need it seldom: their colours follow the tokens of the document. */
export const appTheme = readonly(current)

/** The bar with the phone's own back and home keys; the growth page keeps it dark in both themes. */
export function applySystemNavBarTheme(theme: Theme) {
  try {
    nativePlugin<{ setSystemNavigationBarThemeByJs(theme: Theme): void }>(
      'vesmoroSystemUi',
    )?.setSystemNavigationBarThemeByJs(theme)
  } catch (error) {
    console.warn('[theme] system bar not painted', error)
  }
}

function applyAppTheme(theme: Theme) {
  const root = document.documentElement
  root.classList.toggle('app-theme-night', theme === 'night')
  root.classList.toggle('app-theme-day', theme === 'day')
  const barColor = document.querySelector<HTMLMetaElement>('meta[name="theme-color"]')
  if (barColor) barColor.content = theme === 'night' ? '#131722' : '#f3eadf'
  current.value = theme
  applySystemNavBarTheme(theme)
}

export const refreshAppTheme = () => applyAppTheme(readStorage('appThemeMode') === 'night' ? 'night' : 'day')

/** The user's choice: kept, painted, announced. */
export function toggleAppTheme() {
  const theme = current.value === 'night' ? 'day' : 'night'
  writeStorage('appThemeMode', theme)
  applyAppTheme(theme)
  emitAppEvent('APP_THEME_CHANGE', theme)
}
