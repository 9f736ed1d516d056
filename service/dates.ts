/** A day as the service writes it, so many days from now: "2026-01-08". */
export const dayFromNow = (days: number) =>
  new Date(Date.now() + days * 86_400_000).toLocaleDateString('sv-SE')
