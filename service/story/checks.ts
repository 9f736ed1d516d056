import type { RiskSegment, StoryLintIssue, StoryScript } from '../../src/api/modules/story'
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
  if (segments.length) throw new Refusal(55005, '内容未通过审核', segments)
}

export function lint(script: StoryScript, engine: string): StoryLintIssue[] {
  const issues: StoryLintIssue[] = []
  const error = (path: string, message: string) => issues.push({ level: 'error', path, message })
  const warn = (path: string, message: string) => issues.push({ level: 'warn', path, message })

  if (!script.title.trim()) error('title', '剧本还没有标题，先去起个名字吧')
  if (!script.subtitle.trim()) error('subtitle', '缺少一句话简介')
  if (!script.cover) error('cover', '缺少背景相片')
  if (!script.opening.trim()) error('opening', '缺少开场')
  script.chapters.forEach(({ closing, beats }, i) => {
    if (!closing.trim()) error(`chapter[${i}].closing`, `第 ${i + 1} 章没有收束点`)
    beats.forEach(({ what, until, fork, options }, j) => {
      const [path, place] = [`chapter[${i}].beat[${j}]`, `第 ${i + 1} 章第 ${j + 1} 拍`]
      if (!what.trim()) error(`${path}.what`, `${place}没写发生什么`)
      if (!until.trim()) error(`${path}.until`, `${place}没有结束条件`)
      if (fork && (options.length < 2 || options.some(({ text }) => !text.trim())))
        error(path, `${place}的岔口选项不完整`)
    })
  })
  if (engine === 'otome' && !script.characters.some(({ cast }) => cast === 'reader'))
    error('characters', '缺少留给读者的角色')

  const forks = script.chapters.flatMap(({ beats }) => beats).filter(({ fork }) => fork).length
  if (forks > 1) warn('chapters', `全篇有 ${forks} 个岔口，建议只留 1 个`)
  if (!script.characters.length) warn('characters', '还没有角色，出场的人将由模型决定')
  for (const [path, text] of textsOf(script))
    for (const [slot] of text.matchAll(/\{\{(?!(?:now|season)\}\})\w+\}\}/g))
      warn(path, `槽位 ${slot} 取不到值`)
  return issues
}
