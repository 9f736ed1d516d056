import { getOsName, host } from './host'

/** The app's width in px: the whole window on a phone, a column in the middle of a wide one. */
export const appWidth = (): number => Math.min(globalThis.innerWidth || 375, 430)

/** 1/750 of the app's width, as styles have it in `calc(28 * var(--rpx))`. */
export const rpx = (count: number): number => (count * appWidth()) / 750

/** Exposes the system bars' heights to CSS. Without a host, the edges get a small margin. */
export function paintSafeAreas() {
  const { statusBarHeight = 0, safeAreaBottom = 0 } = host()
  const [top, bottom] = { ios: [0, 0], android: [0, 36], harmony: [0, 36] }[getOsName()] ?? [30, 10]
  const { style } = document.documentElement
  style.setProperty('--host-top', `${statusBarHeight + top}px`)
  style.setProperty('--host-bottom', `${safeAreaBottom + bottom}px`)
}
