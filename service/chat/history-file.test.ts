import { strToU8, zipSync } from 'fflate'
import { expect, test } from 'vitest'
import { readHistoryFile } from './history-file'

const xml = (inner: string) => strToU8(`<?xml version="1.0"?>${inner}`)
const pack = (files: Record<string, Uint8Array>) => zipSync(files) as Uint8Array<ArrayBuffer>

/** A letter with one paragraph a line. */
const letter = (...lines: string[]) =>
  pack({
    'word/document.xml': xml(
      `<w:document><w:body>${lines.map(line => `<w:p><w:r><w:t>${line}</w:t></w:r></w:p>`).join('')}</w:body></w:document>`,
    ),
  })

const sheet = (rows: string[][]) =>
  pack({
    '[Content_Types].xml': xml('<Types/>'),
    'xl/workbook.xml': xml(
      '<workbook xmlns:r="r"><sheets><sheet name="Sheet1" sheetId="1" r:id="rId1"/></sheets></workbook>',
    ),
    'xl/_rels/workbook.xml.rels': xml(
      '<Relationships><Relationship Id="rId1" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/worksheet" Target="worksheets/sheet1.xml"/></Relationships>',
    ),
    'xl/worksheets/sheet1.xml': xml(
      `<worksheet><sheetData>${rows
        .map(
          (row, y) =>
            `<row r="${y + 1}">${row.map((text, x) => `<c r="${'ABC'[x]}${y + 1}" t="inlineStr"><is><t>${text}</t></is></c>`).join('')}</row>`,
        )
        .join('')}</sheetData></worksheet>`,
    ),
  })

const read = async (name: string, content: BlobPart) =>
  (await readHistoryFile(new File([content], name))).map(
    ({ title, messages }) =>
      `${title}: ${messages.map(({ chatType, content }) => `${chatType}${content}`).join(' ')}`,
  )

const talk = '小满: 1在吗 2在呀'
test.each<[name: string, content: BlobPart, found: string[]]>([
  ['a.txt', '我：在吗\n小满：在呀\n给你留了灯：走廊那盏', ['小满: 1在吗 2在呀\n给你留了灯：走廊那盏']],
  ['old.TXT', Uint8Array.from([0xce, 0xd2, 0x3a, 0xd4, 0xda, 0xc2, 0xf0]), ['undefined: 1在吗']],
  ['chat.txt', '2025-01-02 20:10:00 我\n在吗\n2025-01-02 20:11:00 小满\n在呀', [talk]],
  ['a.md', '# 小满\n**User**: 在吗\n**AI**: 在呀\n\n# 阿迟\nUser: 早', [talk, '阿迟: 1早']],
  [
    'a.json',
    JSON.stringify({
      data: [
        {
          title: '小满',
          messages: [
            { role: 'user', content: '在吗' },
            { role: 'assistant', content: '在呀' },
          ],
        },
      ],
    }),
    [talk],
  ],
  ['a.html', '<style>a:b</style><h2>小满</h2><p><b>我</b>：在吗</p><p><b>小满</b>：在呀</p>', [talk]],
  ['a.docx', letter('我：在吗', '小满：在呀'), [talk]],
  [
    'a.xlsx',
    sheet([
      ['会话', '发送者', '内容'],
      ['小满', '我', '在吗'],
      ['阿迟', '我', '早'],
      ['小满', '小满', '在呀'],
    ]),
    [talk, '阿迟: 1早'],
  ],
  [
    'a.zip',
    pack({ 'x/小满.txt': strToU8('user: 在吗\nassistant: 在呀'), 'x/photo.png': strToU8('?') }),
    [talk],
  ],
  ['diary.txt', '天气：雪\n今天在家。', []],
])('finds the conversations in %s', async (name, content, found) => {
  expect(await read(name, content)).toEqual(found)
})

test.each([
  ['a.rar', 'Rar!', /Choose a ZIP/],
  ['a.zip', 'no archive', /won't open/],
  ['a.json', '{"half":', /won't open/],
])('refuses %s with a message', async (name, content, sentence) => {
  await expect(read(name, content)).rejects.toThrow(sentence)
})
