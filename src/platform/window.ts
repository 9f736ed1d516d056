/** The app's width in px: the whole window on a phone, a column in the middle of a wide one. */
export const appWidth = (): number => Math.min(globalThis.innerWidth || 375, 430)

/** 1/750 of the app's width, as styles have it in `calc(28 * var(--rpx))`. */
export const rpx = (count: number): number => (count * appWidth()) / 750
