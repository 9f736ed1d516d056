import { blend, withAlpha } from '@/utils/format/color'
import { appTheme } from './theme'

/** A text colour and a tinted background from a colour that no token names, readable in the current theme. */
export function toneColors(color: string, dayBackground?: string) {
  const mix = (share: number, base: string) => blend(withAlpha(color, share), base)
  return appTheme.value === 'night'
    ? { color: mix(0.55, '#fffdf6'), background: mix(0.24, '#1c2130') }
    : { color: mix(0.58, '#23180f'), background: dayBackground ?? mix(0.15, '#fffdf9') }
}
