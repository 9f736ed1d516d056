import { randomUUID } from 'node:crypto'
import { fileUrl, type CallTo } from '../service'

/** The operator's link opens a web page; this one opens the conversation as plain text. */
export function createShare(call: CallTo<'POST /app/chat/share'>) {
  const text = call.body.messages.map(({ name, text }) => (name ? `${name}: ${text}` : text)).join('\n\n')
  const path = `shares/${randomUUID()}.txt`
  call.service.files.set(path, { bytes: new TextEncoder().encode(text), type: 'text/plain; charset=utf-8' })
  return { url: fileUrl(call, path) }
}
