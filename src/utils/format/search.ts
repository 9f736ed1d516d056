/** Whether one of the texts contains the keyword, in any case. A blank keyword matches everything. */
export function matchesKeyword(keyword: string, ...texts: (string | null | undefined)[]): boolean {
  const wanted = keyword.trim().toLowerCase()
  return texts.some(text => (text ?? '').toLowerCase().includes(wanted))
}
