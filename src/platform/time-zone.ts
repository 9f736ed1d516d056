import { readStorage, writeStorage } from './storage'

const currentOffset = () => new Date().getTimezoneOffset()
let zone: { name: string; offset: number } | undefined

function detect() {
  try {
    return Intl.DateTimeFormat().resolvedOptions().timeZone ?? ''
  } catch {
    return '' // a web view without time zone data
  }
}

/** The IANA name of the device's time zone; empty when it is unknown. Cached, because `Intl` is slow. */
export function timeZoneName() {
  if (zone?.offset !== currentOffset()) refreshTimeZone()
  return zone!.name
}

/** The first use of `Intl` blocks a slow phone for over 100 ms: use the last run's zone until `refreshTimeZone`. */
export function deferTimeZone() {
  zone = { name: String(readStorage('timeZone') ?? ''), offset: currentOffset() }
}

export function refreshTimeZone() {
  zone = { name: detect(), offset: currentOffset() }
  writeStorage('timeZone', zone.name)
}
