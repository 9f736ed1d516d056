import type { StoryBeat, StoryChapter, StoryCharacter, StoryScript } from '../../src/api/modules/story'

/** The headings and field names of a story in Markdown. Either column is read, whatever the story's language. */
const words = {
  lang: ['语言', 'Language'],
  era: ['年代', 'Era'],
  opening: ['开场', 'Opening'],
  characters: ['角色', 'Roles'],
  brief: ['身份', 'Identity'],
  setting: ['设定', 'Setting'],
  cast: ['扮演', 'Played by'],
  part: ['戏份', 'Part'],
  relations: ['关系', 'Relations'],
  chapter: ['章', 'Chapter'],
  interval: ['间隔', 'Interval'],
  closing: ['收束', 'Closing'],
  sediment: ['沉淀', 'Remains'],
  avoid: ['不要', 'Avoid'],
  beat: ['节拍', 'Beat'],
  what: ['发生', 'What'],
  until: ['直到', 'Until'],
  option: ['选项', 'Option'],
  bans: ['禁则', 'Bans'],
  openingMarkup: ['卡片用法', 'Cards'],
}
type Word = keyof typeof words

export function writeStoryMarkdown(script: StoryScript): string {
  const word = (key: Word) => words[key][script.lang.startsWith('zh') ? 0 : 1]
  const field = (key: Word, value: string | false) => value && `- ${word(key)}: ${value}`
  const lines = (...lines: (string | false)[]) => lines.filter(Boolean).join('\n')
  const section = (key: Word, text: string) => text && `## ${word(key)}\n${text}`

  const character = (role: StoryCharacter) =>
    lines(
      `### ${role.name}`,
      field('brief', role.brief),
      field('setting', role.setting),
      field('cast', role.cast === 'reader' && 'reader'),
      field('part', !role.primary && 'background'),
    )
  const beat = ({ what, until, options }: StoryBeat) =>
    lines(
      `### ${word('beat')}`,
      field('what', what),
      field('until', until),
      ...options.map(({ text, hint }) => field('option', `${text} | ${hint}`)),
    )
  const chapter = (chapter: StoryChapter) =>
    lines(
      `## ${word('chapter')}: ${chapter.title}`,
      field('interval', chapter.interval),
      field('closing', chapter.closing),
      field('sediment', chapter.sediment),
      ...chapter.avoid.map(text => field('avoid', text)),
      ...chapter.beats.map(beat),
    )
  return [
    lines(`# ${script.title}`, `> ${script.subtitle}`, field('lang', script.lang), field('era', script.era)),
    section('opening', script.opening),
    section('characters', lines(...script.characters.map(character))),
    section('relations', script.relations),
    ...script.chapters.map(chapter),
    section('bans', lines(...script.bans.map(ban => `- ${ban}`))),
    section('openingMarkup', script.openingMarkup),
  ]
    .filter(Boolean)
    .join('\n\n')
}

const isWord = (text: string, key: Word) => words[key].some(word => word.toLowerCase() === text.toLowerCase())

/** "name: value" with either colon. */
function readPair(line: string) {
  const [, name = line, value = ''] = /^(.*?)[:：](.*)$/.exec(line) ?? []
  return { name: name.replaceAll('*', '').trim(), value: value.trim() }
}

const bulletsOf = (text: string) =>
  Array.from(text.matchAll(/^[ \t]*[-*] +(.+)$/gm), ([, line]) => line.trim())
const valuesOf = (text: string, key: Word) =>
  bulletsOf(text)
    .map(readPair)
    .filter(({ name }) => isWord(name, key))
    .map(({ value }) => value)
const valueOf = (text: string, key: Word) => valuesOf(text, key).at(0) ?? ''

/** The text before the first heading of a level, and each heading with the text under it. */
function splitAtHeadings(text: string, marks: string) {
  const [lead, ...rest] = text.split(new RegExp(`^${marks} +`, 'm'))
  const sections = rest.map(section => {
    const [heading, ...body] = section.split('\n')
    return { heading: heading.trim(), body: body.join('\n').trim() }
  })
  return { lead, sections }
}

function readCharacter({ heading, body }: { heading: string; body: string }, index: number): StoryCharacter {
  const isReader = valueOf(body, 'cast') === 'reader'
  const primary = valueOf(body, 'part') !== 'background'
  return {
    id: `c${index + 1}`,
    name: heading,
    brief: valueOf(body, 'brief'),
    setting: valueOf(body, 'setting'),
    cast: isReader ? 'reader' : 'model',
    castable: primary && !isReader,
    primary,
  }
}

function readBeat({ body }: { body: string }): StoryBeat {
  const options = valuesOf(body, 'option').map(option => {
    const [text, hint = ''] = option.split(/[|｜]/).map(part => part.trim())
    return { text, hint }
  })
  return { what: valueOf(body, 'what'), until: valueOf(body, 'until'), fork: !!options.length, options }
}

function readChapter({ heading, body }: { heading: string; body: string }): StoryChapter {
  const { lead, sections } = splitAtHeadings(body, '###')
  return {
    title: readPair(heading).value,
    interval:
      (['daily', 'realtime'] as const).find(name => name === valueOf(lead, 'interval')) ?? 'continuous',
    closing: valueOf(lead, 'closing'),
    sediment: valueOf(lead, 'sediment'),
    avoid: valuesOf(lead, 'avoid'),
    beats: sections.map(readBeat),
  }
}

/** Undefined for a text without a title heading. What an AI tool says before the title, and code fences, are skipped. */
export function readStoryMarkdown(markdown: string): StoryScript | undefined {
  const text = markdown.replaceAll('\r', '').replace(/^```.*$/gm, '')
  const story = splitAtHeadings(text, '#').sections.at(0)
  if (!story) return
  const { lead, sections } = splitAtHeadings(story.body, '##')
  const named = (key: Word) => sections.filter(({ heading }) => isWord(readPair(heading).name, key))
  const textOf = (key: Word) => named(key).at(0)?.body ?? ''
  return {
    title: story.heading,
    subtitle: /^> *(.+)$/m.exec(lead)?.[1].trim() ?? '',
    lang: valueOf(lead, 'lang'),
    era: valueOf(lead, 'era'),
    cover: '',
    tone: [],
    opening: textOf('opening'),
    openingMarkup: textOf('openingMarkup'),
    characters: splitAtHeadings(textOf('characters'), '###').sections.map(readCharacter),
    relations: textOf('relations'),
    chapters: named('chapter').map(readChapter),
    bans: bulletsOf(textOf('bans')),
    perms: { wacal: false, vault: false },
    regexEntries: [],
    panelTheme: {},
  }
}
