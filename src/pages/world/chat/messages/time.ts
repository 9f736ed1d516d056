/** ms; the service gives a number or a local date and time such as "2025-03-07 09:05:33". */
export function readTime(value: unknown): number | undefined {
  if (value === undefined || value === null || value === '') return undefined
  const time = typeof value === 'number' ? value : new Date(String(value).replaceAll('-', '/')).getTime()
  return Number.isNaN(time) ? undefined : time
}

const two = (value: number) => String(value).padStart(2, '0')

/** "09:05" */
export const formatClock = (time: Date) => `${two(time.getHours())}:${two(time.getMinutes())}`

/** "2025-03-07 09:05", or nothing for a time that cannot be read. */
export function formatHistoryTime(value: unknown): string {
  const time = readTime(value)
  if (time === undefined) return ''
  const date = new Date(time)
  return `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())} ${formatClock(date)}`
}
