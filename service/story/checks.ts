import type { RiskSegment, StoryScript } from '../../src/api/modules/story'
import type { Line } from '../language'
import { Refusal } from '../service'

/** Moderation refuses every text that holds one of these. */
const refusedWords = ['赌场', '走私', 'casino']
/** The review, which reads more closely, rejects a story for this one. */
export const rejectedWord = '抄袭'

/** Every text of a script with its path. */
export const textsOf = (script: StoryScript): [path: string, text: string][] => [
  ...pick('', script, ['title', 'subtitle', 'era', 'opening', 'openingMarkup', 'relations']),
  ...script.chapters.flatMap((chapter, i) => [
    ...pick(`chapter[${i}].`, chapter, ['title', 'closing', 'sediment']),
    ...lines(`chapter[${i}].avoid`, chapter.avoid),
    ...chapter.beats.flatMap((beat, j) => {
      const path = `chapter[${i}].beat[${j}].`
      const texts = beat.options.map(({ text }) => text)
      return [
        ...pick(path, beat, ['what', 'until']),
        ...lines(`${path}option`, texts),
        ...beat.options.flatMap((option, k) => pick(`${path}option[${k}].`, option, ['hint'])),
      ]
    }),
  ]),
  ...script.characters.flatMap((role, i) => pick(`character[${i}].`, role, ['name', 'brief', 'setting'])),
  ...lines('bans', script.bans),
]

const pick = <Name extends string>(prefix: string, record: Record<NoInfer<Name>, string>, names: Name[]) =>
  names.map((name): [string, string] => [prefix + name, record[name] ?? ''])

const lines = (prefix: string, list: string[]) =>
  list.map((text, index): [string, string] => [`${prefix}[${index}]`, text])

export function moderate(script: StoryScript) {
  const segments = textsOf(script).flatMap(([path, text]): RiskSegment[] => {
    const words = refusedWords.filter(word => text.toLowerCase().includes(word))
    return words.length ? [{ path, label: path, text, words }] : []
  })
  if (segments.length)
    throw new Refusal(55005, { zh: '内容未通过审核', en: 'These passages need a change' }, segments)
}

export function lint(script: StoryScript, engine: string) {
  const issues: { level: string; path: string; message: Line }[] = []
  const error = (path: string, message: Line) => issues.push({ level: 'error', path, message })
  const warn = (path: string, message: Line) => issues.push({ level: 'warn', path, message })

  if (!script.title.trim()) error('title', { zh: '剧本还没有标题，先去起个名字吧', en: 'Add a title' })
  if (!script.subtitle.trim()) error('subtitle', { zh: '缺少一句话简介', en: 'Add a one-liner' })
  if (!script.cover) error('cover', { zh: '缺少背景相片', en: 'Choose a background photo' })
  if (!script.opening.trim()) error('opening', { zh: '缺少开场', en: 'Write the opening' })
  script.chapters.forEach(({ closing, beats }, i) => {
    if (!closing.trim())
      error(`chapter[${i}].closing`, {
        zh: `第 ${i + 1} 章没有收束点`,
        en: `Chapter ${i + 1} needs a closing point`,
      })
    beats.forEach(({ what, until, fork, options }, j) => {
      const path = `chapter[${i}].beat[${j}]`
      const here = (zh: string, en: string): Line => ({
        zh: `第 ${i + 1} 章第 ${j + 1} 拍${zh}`,
        en: `Chapter ${i + 1}, beat ${j + 1}: ${en}`,
      })
      if (!what.trim()) error(`${path}.what`, here('没写发生什么', 'say what happens'))
      if (!until.trim()) error(`${path}.until`, here('没有结束条件', 'add an end condition'))
      if (fork && (options.length < 2 || options.some(({ text }) => !text.trim())))
        error(path, here('的岔口选项不完整', 'complete the fork options'))
    })
  })
  if (engine === 'otome' && !script.characters.some(({ cast }) => cast === 'reader'))
    error('characters', { zh: '缺少留给读者的角色', en: 'Keep one character for the reader' })

  const forks = script.chapters.flatMap(({ beats }) => beats).filter(({ fork }) => fork).length
  if (forks > 1)
    warn('chapters', {
      zh: `全篇有 ${forks} 个岔口，建议只留 1 个`,
      en: `There are ${forks} forks. One per story works best`,
    })
  if (!script.characters.length)
    warn('characters', {
      zh: '还没有角色，出场的人将由模型决定',
      en: 'No characters yet. The AI decides who appears',
    })
  for (const [path, text] of textsOf(script))
    for (const [slot] of text.matchAll(/\{\{(?!(?:now|season)\}\})\w+\}\}/g))
      warn(path, { zh: `槽位 ${slot} 取不到值`, en: `Slot ${slot} has no value` })
  return issues
}
