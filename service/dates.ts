/** The date this many days from now, in the service's format: "2026-01-08". */
export const dayFromNow = (days: number) =>
  new Date(Date.now() + days * 86_400_000).toLocaleDateString('sv-SE')

/** A time in the service's format: "2026-01-08 20:10:00". */
export const dateTimeOf = (time: number) => new Date(time).toLocaleString('sv-SE')

export const daysSince = (time: number) => Math.floor((Date.now() - time) / 86_400_000)

export const hoursAgo = (hours: number) => Date.now() - hours * 3_600_000

export const dateTimeAgo = (hours: number) => dateTimeOf(hoursAgo(hours))

/** Takes YYYY-MM-DD and YYYY/MM/DD; negative for a past day. */
export const daysUntil = (day?: string | null) =>
  day ? Math.round((Date.parse(day.replaceAll('/', '-')) - Date.parse(dayFromNow(0))) / 86_400_000) : null
