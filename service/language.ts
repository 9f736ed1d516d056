import type { UserScope } from './state'

/** A line of the dolls or of the narrator. */
export type Line = Record<'zh' | 'en', string>

type Reader = Pick<UserScope, 'locale'>

/** The dolls and the narrator write English to everybody who does not use the app in Chinese. */
export const languageFor = ({ locale = 'zh-CN' }: Reader) => (locale.startsWith('zh') ? 'zh' : 'en')

/** A user's own text stays as it is. */
export const lineFor = (reader: Reader, line: string | Line) =>
  typeof line === 'string' ? line : line[languageFor(reader)]
