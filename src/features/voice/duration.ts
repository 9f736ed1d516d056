/** Estimated speaking time in seconds. */
export const estimateDuration = (text: string) => Math.max(1, Math.round(0.18 * text.length))
