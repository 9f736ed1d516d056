import type { UserScope } from './state'

/** A text of the service, of its dolls or of the narrator. */
export type Line = Record<'zh' | 'en', string>

/** `Data` with lines in place of some texts. A reply is sent with each line in the reader's language. */
export type WithLines<Data> = string extends Data
  ? Data | Line
  : Data extends object
    ? { [Name in keyof Data]: WithLines<Data[Name]> }
    : Data

/** A stored record whose named texts may be lines. */
export type Stored<Data, Texts extends keyof Data> = Omit<Data, Texts> & WithLines<Pick<Data, Texts>>

export type Reader = Pick<UserScope, 'locale'>

/** The service writes English to everybody who does not use the app in Chinese. */
export const languageFor = ({ locale = 'zh-CN' }: Reader) => (locale.startsWith('zh') ? 'zh' : 'en')

const isLine = (value: unknown): value is Line => value instanceof Object && 'zh' in value && 'en' in value

/** Whatever is no line, such as a user's own text, stays as it is. */
export const lineFor = <Value>(reader: Reader, value: Value) =>
  (isLine(value) ? value[languageFor(reader)] : value) as Exclude<Value, Line> | string

/** As JSON, with each line in the reader's language. */
export const jsonFor = (reader: Reader, data: unknown) =>
  JSON.stringify(data, (_name, value) => lineFor(reader, value))
