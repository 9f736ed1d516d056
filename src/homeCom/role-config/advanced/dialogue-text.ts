import { parseJson } from '@/utils/format/values'

const roles = ['user', 'assistant'] as const

export interface Line {
  role: (typeof roles)[number]
  text: string
}

type Exchange = Partial<Record<Line['role'], unknown>>

/** Reads a JSON list of `{ user, assistant }`, in which either may be missing. Any other text has no lines. */
export function parseDialogue(stored: string): Line[] {
  const exchanges = parseJson(stored)
  if (!Array.isArray(exchanges)) return []
  return exchanges.flatMap((exchange: Exchange | null) =>
    roles.flatMap(role => (exchange?.[role] == null ? [] : { role, text: String(exchange[role]) })),
  )
}

function serialize(lines: Line[]): string {
  const exchanges: Exchange[] = []
  lines.forEach(({ role, text }, index) => {
    if (role === 'assistant' && lines[index - 1]?.role === 'user') exchanges.at(-1)!.assistant = text
    else exchanges.push({ [role]: text })
  })
  return JSON.stringify(exchanges)
}

/** While the lines are those of `stored`, returns `stored` itself, so that nothing unreadable in it is lost. */
export function dialogueText(lines: Line[], stored?: string): string {
  const text = serialize(lines)
  return stored !== undefined && text === serialize(parseDialogue(stored)) ? stored : text
}
