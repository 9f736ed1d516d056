/** Groups digits in threes with commas, in every language: "54,000". Anything but a number counts as 0. */
export const formatCount = (count: unknown): string => (Number(count) || 0).toLocaleString('en-US')
