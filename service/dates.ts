/** The date this many days from now, in the service's format: "2026-01-08". */
export const dayFromNow = (days: number) =>
  new Date(Date.now() + days * 86_400_000).toLocaleDateString('sv-SE')
