import { readStorage, writeStorage } from './storage'

const detect = () => Intl.DateTimeFormat().resolvedOptions().timeZone ?? ''
let stored: string | undefined

/** The IANA name of the device's time zone; empty when it is unknown. */
export const timeZoneName = () => stored ?? detect()

/** The first use of `Intl` blocks a slow phone for over 100 ms: use the last run's zone until `refreshTimeZone`. */
export function deferTimeZone() {
  stored = String(readStorage('timeZone') ?? '')
}

export function refreshTimeZone() {
  stored = undefined
  writeStorage('timeZone', detect())
}
