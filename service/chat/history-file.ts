import { strFromU8, unzipSync } from 'fflate'
import { Refusal } from '../service'

/** One partner's conversation from another chat service's export. */
export interface Conversation {
  title?: string
  /** 1 = written by the user. */
  messages: { chatType: 1 | 2; content: string }[]
}

interface Line {
  speaker: string
  text: string
}

const userWords = /^(1|用户|用戶|我|自己|user|me|you|human|ユーザー|私|사용자|나|пользователь|я)$/i
const dollWords = /^(0|2|智能体|智能體|角色|ai|bot|agent|assistant|character|キャラ|캐릭터|персонаж)$/i
const isRole = (name: string) => userWords.test(name) || dollWords.test(name)

/** The user is the speaker with a user role's name, or else the one whom the title does not mention. */
function toConversation(lines: Line[], title?: string): Conversation[] {
  const names = [...new Set(lines.map(({ speaker }) => speaker))]
  if (names.length < 2 && !names.some(isRole)) return []
  const user =
    names.find(name => userWords.test(name)) ??
    names.find(name => !dollWords.test(name) && names.length > 1 && !title?.includes(name))
  const partner = names.find(name => name !== user && !isRole(name))
  return [
    {
      title: title || partner,
      messages: lines.map(({ speaker, text }) => ({
        chatType: speaker === user ? 1 : 2,
        content: text.trim(),
      })),
    },
  ]
}

// ---- written out: "name: text", or a line with name and time above the text --------------------------------

const time = /[[(（]?\d{4}[-/.年]\d{1,2}[-/.月]\d{1,2}日?[ T,]+\d{1,2}:\d{2}(:\d{2})?[\])）]?/
const heading = /^#+\s+(.+)|^【(.+)】$|^=+\s*([^=]+?)\s*=+$/

function readText(text: string, title?: string): Conversation[] {
  const found: Conversation[] = []
  const rows = text.split(/\r?\n/).map(row => {
    const plain = row.replace(/[*_`]{2,}|^>\s*|^[-*]\s+/g, '').trim()
    const bare = plain.replace(time, '').trim()
    const [, name = '', rest = ''] = /^([^:：]{1,24})[:：](.*)$/.exec(bare) ?? []
    const aboveText = bare !== plain && !name && bare.length <= 24
    return { plain, speaker: aboveText ? bare : name.trim(), text: aboveText ? '' : rest }
  })
  // Text before a colon counts as a speaker only if it recurs, is a role, or is the only partner.
  const count = new Map<string, number>()
  for (const { speaker } of rows)
    if (/\p{L}/u.test(speaker) && !/^https?$/.test(speaker)) count.set(speaker, (count.get(speaker) ?? 0) + 1)
  const names = [...count.keys()]
  const partner = names.some(name => dollWords.test(name))
    ? undefined
    : names.filter(name => !userWords.test(name)).sort((a, b) => count.get(b)! - count.get(a)!)[0]
  const speaks = (name: string) => isRole(name) || count.get(name)! > 1 || name === partner

  const lines: Line[] = []
  const end = () => found.push(...toConversation(lines.splice(0), title))
  for (const { plain, speaker, text } of rows) {
    const named = heading.exec(plain)
    if (named) {
      end()
      title = named.slice(1).find(Boolean)
    } else if (speaks(speaker)) lines.push({ speaker, text })
    else if (lines.length && plain) lines.at(-1)!.text += `\n${plain}`
  }
  end()
  return found
}

// ---- records -----------------------------------------------------------------------------------------------

const speakerFields = ['chatType', 'role', 'sender', 'speaker', 'from', 'author', 'name']
const textFields = ['content', 'text', 'message', 'msg']
const titleFields = ['title', 'agentName', 'characterName', 'name']
const first = (record: unknown, fields: string[]) =>
  fields
    .map(field => Object(record)[field] as unknown)
    .find(value => typeof value === 'string' || typeof value === 'number')

/** Any list of records with a speaker and a text is a conversation, at any depth. */
function readRecords(value: unknown, title?: string): Conversation[] {
  if (!value || typeof value !== 'object') return []
  if (!Array.isArray(value)) {
    const own = first(value, titleFields)?.toString() ?? title
    return Object.values(value).flatMap(inner => readRecords(inner, own))
  }
  const lines = value
    .map(record => ({ speaker: first(record, speakerFields), text: first(record, textFields) }))
    .filter(({ speaker, text }) => speaker !== undefined && text !== undefined)
    .map(({ speaker, text }) => ({ speaker: String(speaker), text: String(text) }))
  return lines.length ? toConversation(lines, title) : value.flatMap(inner => readRecords(inner, title))
}

// ---- tables ------------------------------------------------------------------------------------------------

const columns = {
  speaker: /发送|發送|说话|角色|昵称|sender|speaker|role|from|name/i,
  text: /内容|內容|消息|content|message|text/i,
  title: /标题|標題|会话|智能体|title|conversation|agent/i,
}

async function readTable(bytes: Uint8Array): Promise<Conversation[]> {
  const { default: readExcel } = await import('read-excel-file/node')
  return (await readExcel(bytes)).flatMap(({ sheet, data: [head = [], ...rows] }) => {
    const column = (name: RegExp) => head.findIndex(cell => name.test(String(cell ?? '')))
    const [speaker, text, title] = [column(columns.speaker), column(columns.text), column(columns.title)]
    if (speaker < 0 || text < 0) return []
    const name = /^(sheet|工作表)\s*\d*$/i.test(sheet) ? undefined : sheet
    const conversations = new Map<string | undefined, Line[]>()
    for (const row of rows) {
      if (row[text] == null) continue
      const topic = title < 0 || row[title] == null ? name : String(row[title])
      conversations.set(topic, [
        ...(conversations.get(topic) ?? []),
        { speaker: String(row[speaker]), text: String(row[text]) },
      ])
    }
    return [...conversations].flatMap(([topic, lines]) => toConversation(lines, topic))
  })
}

// ---- pages and documents -----------------------------------------------------------------------------------

async function readPage(html: string, title?: string): Promise<Conversation[]> {
  const { parse } = await import('node-html-parser')
  const page = parse(html, { blockTextElements: {} })
  for (const part of page.querySelectorAll('head, script, style')) part.remove()
  for (const part of page.querySelectorAll('h1, h2, h3')) part.innerHTML = `# ${part.innerHTML}`
  return readText(page.structuredText, title)
}

async function readDocument(bytes: Uint8Array): Promise<Conversation[]> {
  const { parse } = await import('node-html-parser')
  const document = parse(strFromU8(unzipSync(bytes)['word/document.xml']))
  const paragraphs = document.getElementsByTagName('w:p').map(paragraph => {
    const style = paragraph.getElementsByTagName('w:pStyle')[0]?.getAttribute('w:val') ?? ''
    for (const end of paragraph.getElementsByTagName('w:br')) end.textContent = '\n'
    return (/^(heading|title|标题|\d)/i.test(style) ? '# ' : '') + paragraph.text
  })
  return readText(paragraphs.join('\n'))
}

// ---- files -------------------------------------------------------------------------------------------------

/** Old exports are not in UTF-8. */
function decode(bytes: Uint8Array): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return new TextDecoder('gb18030').decode(bytes)
  }
}

const readers: Record<string, (bytes: Uint8Array) => Conversation[] | Promise<Conversation[]>> = {
  txt: bytes => readText(decode(bytes)),
  md: bytes => readText(decode(bytes)),
  json: bytes => readRecords(JSON.parse(decode(bytes))),
  html: bytes => readPage(decode(bytes)),
  htm: bytes => readPage(decode(bytes)),
  docx: readDocument,
  xlsx: readTable,
  async zip(bytes) {
    const files = Object.entries(unzipSync(bytes)).filter(([path]) => readerOf(path))
    const found = await Promise.all(
      files.map(async ([path, content]) => {
        const name = path.replace(/^.*\/|\.\w+$/g, '')
        const inside = await readerOf(path)!(content)
        return inside.map(one => ({ ...one, title: one.title ?? name }))
      }),
    )
    return found.flat()
  },
}
const readerOf = (name: string) => readers[/\.(\w+)$/.exec(name)?.[1].toLowerCase() ?? '']

/** The conversations in a file; none when it holds no conversation. */
export async function readHistoryFile(file: File): Promise<Conversation[]> {
  const read = readerOf(file.name)
  if (!read)
    throw new Refusal(400, {
      zh: '这种文件暂时读不了，请换成 ZIP、TXT、DOCX、XLSX、JSON 或 HTML 再试',
      en: 'Choose a ZIP, TXT, DOCX, XLSX, JSON or HTML file',
    })
  try {
    return await read(new Uint8Array(await file.arrayBuffer()))
  } catch {
    throw new Refusal(400, {
      zh: '文件打不开，可能已经损坏，请重新导出后再试',
      en: "This file won't open, please export it again",
    })
  }
}
