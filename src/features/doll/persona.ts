/** The longest persona that may be typed: the first candidate that is a positive number, else the default. */
export const personaLimit = (...candidates: unknown[]): number =>
  candidates.map(Number).find(limit => Number.isFinite(limit) && limit > 0) ?? 2000

/**
 * The questionnaire's results by doll id, until the configuration page has taken them. After a reload that page is
 * loaded only on return, too late for the event.
 */
export const pendingPersonas = new Map<string, string>()
