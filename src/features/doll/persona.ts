/** The longest persona that may be typed: the first candidate that is a positive number, else the default. */
export const personaLimit = (...candidates: unknown[]): number =>
  candidates.map(Number).find(limit => Number.isFinite(limit) && limit > 0) ?? 2000
