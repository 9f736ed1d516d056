import { readonly, ref } from 'vue'
import { nativePlugin } from '@/platform/host'
import { describeError } from '@/platform/log'
import { readStorage, writeStorage } from '@/platform/storage'
import { emitAppEvent } from '@/shell/events'

export type Theme = 'day' | 'night'

/** The token `--page`, for code that computes with it. */
export const pageColors = { day: '#f3eadf', night: '#131722' }

const current = ref<Theme>('day')
/** The current theme. Styles rarely need it, because the colour tokens follow it. */
export const appTheme = readonly(current)

/** Colours the system navigation bar; the growth page keeps it dark in both themes. */
export function applySystemNavBarTheme(theme: Theme) {
  try {
    nativePlugin<{ setSystemNavigationBarThemeByJs(theme: Theme): void }>(
      'vesmoroSystemUi',
    )?.setSystemNavigationBarThemeByJs(theme)
  } catch (error) {
    console.warn('[theme] system bar not painted', describeError(error))
  }
}

function applyAppTheme(theme: Theme) {
  const root = document.documentElement
  root.classList.toggle('app-theme-night', theme === 'night')
  root.classList.toggle('app-theme-day', theme === 'day')
  const barColor = document.querySelector<HTMLMetaElement>('meta[name="theme-color"]')
  if (barColor) barColor.content = pageColors[theme]
  current.value = theme
  applySystemNavBarTheme(theme)
}

export const refreshAppTheme = () => applyAppTheme(readStorage('appThemeMode') === 'night' ? 'night' : 'day')

/** Stores and applies the user's choice, and emits the change event. */
export function toggleAppTheme() {
  const theme = current.value === 'night' ? 'day' : 'night'
  writeStorage('appThemeMode', theme)
  applyAppTheme(theme)
  emitAppEvent('APP_THEME_CHANGE', theme)
}
