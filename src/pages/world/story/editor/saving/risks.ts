import { ApiError } from '@/api/errors'
import type { RiskSegment } from '@/api/modules/story'
import { isRecord, toText } from '@/features/story/json'
import { isBlankChapter, isBlankCharacter, isFilled, type Script } from '@/features/story/script'
import { t } from '@/texts'
import { escapeRegExp } from '@/utils/format/text'
import { readList } from '@/utils/format/values'
import type { Step } from '../gaps'

const moderationCode = 55005

/** The position in `items` of the one that was sent at `index`, when only the `isSent` ones were. */
const positionOf = <Item>(items: Item[], isSent: (item: Item) => boolean, index: string) =>
  items.flatMap((item, position) => (isSent(item) ? [position] : []))[Number(index)] ?? index

/** Turns a path of the saved content into one of the edited script, which still holds its blank items. */
function riskPathToEditor(path: string, { bans, characters, chapters }: Script): string {
  return path
    .replace(/^bans\[(\d+)\]$/, (_, index: string) => `bans[${positionOf(bans, isFilled, index)}]`)
    .replace(
      /^character\[(\d+)\](?=\.)/,
      (_, index: string) => `character[${positionOf(characters, role => !isBlankCharacter(role), index)}]`,
    )
    .replace(
      /^chapter\[(\d+)\](?=\.)/,
      (_, index: string) => `chapter[${positionOf(chapters, chapter => !isBlankChapter(chapter), index)}]`,
    )
    .replace(
      /^chapter\[(\d+)\]\.avoid\[(\d+)\]$/,
      (_, chapter: string, index: string) =>
        `chapter[${chapter}].avoid[${positionOf(chapters.at(Number(chapter))?.avoid ?? [], isFilled, index)}]`,
    )
}

/** The refused texts that a failure names, with the paths of the edited script. */
export function readRiskSegments(error: unknown, script: Script): RiskSegment[] {
  if (!(error instanceof ApiError) || Number(error.code) !== moderationCode) return []
  return readList(error.data?.data as unknown[])
    .filter(isRecord)
    .filter(({ text }) => typeof text === 'string' && text)
    .map(({ path, label, text, words }) => ({
      path: riskPathToEditor(toText(path), script),
      label: toText(label),
      text: toText(text),
      words: readList(words as unknown[])
        .map(toText)
        .filter(Boolean),
    }))
}

/** Where a path leads in the editor. `value` is undefined when its item is gone, `label` for an unknown path. */
interface Place {
  step: Step
  label?: string
  value?: unknown
  /** For a path into a beat: the index of its chapter. */
  beatsChapter?: number
}

const fieldLabels: Partial<Record<string, string>> = {
  title: 'story.riskFTitle',
  subtitle: 'story.riskFSubtitle',
  era: 'story.riskFEra',
  opening: 'story.riskFOpening',
  openingMarkup: 'story.riskFOpeningMarkup',
  relations: 'story.riskFRelations',
  name: 'story.riskFName',
  brief: 'story.riskFBrief',
  setting: 'story.riskFSetting',
  closing: 'story.riskFClosing',
  sediment: 'story.riskFSediment',
  what: 'story.riskFWhat',
  until: 'story.riskFUntil',
}

export function placeOf(path: string, script: Script): Place {
  const [i, j, k] = (path.match(/\d+/g) ?? []).map(Number)
  const name = path.split('.').at(-1)!
  const fieldOf = (item?: object) => (item as Record<string, unknown> | undefined)?.[name]
  const field = Object.hasOwn(fieldLabels, name) ? t(fieldLabels[name]!) : undefined
  const chapter = script.chapters.at(i)
  const inChapter = (label: string | undefined, value: unknown): Place => ({
    step: 2,
    label: t('story.riskAtChapter', [i + 1, label ?? '']),
    value,
  })
  const beat = chapter?.beats.at(j)
  const inBeat = (label: string | undefined, value: unknown): Place => ({
    step: 2,
    label: t('story.riskAtBeat', [i + 1, j + 1, label ?? '']),
    value,
    beatsChapter: chapter && i,
  })

  switch (path.replace(/\[\d+\]/g, '[]')) {
    case 'bans[]':
      return { step: 3, label: t('story.riskFBan', [i + 1]), value: script.bans.at(i) }
    case 'character[].name':
    case 'character[].brief':
    case 'character[].setting':
      return {
        step: 3,
        label: t('story.riskAtCharacter', [i + 1, field ?? '']),
        value: fieldOf(script.characters.at(i)),
      }
    case 'chapter[].title':
    case 'chapter[].closing':
    case 'chapter[].sediment':
      return inChapter(field, fieldOf(chapter))
    case 'chapter[].avoid[]':
      return inChapter(t('story.riskFAvoid', [j + 1]), chapter?.avoid.at(j))
    case 'chapter[].beat[].what':
    case 'chapter[].beat[].until':
      return inBeat(field, fieldOf(beat))
    case 'chapter[].beat[].option[]':
      return inBeat(t('story.riskFOption', [k + 1]), beat?.options.at(k)?.text)
    case 'chapter[].beat[].option[].hint':
      return inBeat(t('story.riskFOptionHint', [k + 1]), beat?.options.at(k)?.hint)
    default:
      return Object.hasOwn(script, path)
        ? { step: path === 'relations' ? 3 : 1, label: field, value: fieldOf(script) }
        : { step: 1 }
  }
}

/** Cuts a refused text at its refused words, trying longer words first. Without words all of it is a hit. */
export function riskPartsOf({ text, words }: Pick<RiskSegment, 'text' | 'words'>) {
  if (!words.length) return [{ text, hit: true }]
  const pattern = [...words]
    .sort((one, other) => other.length - one.length)
    .map(escapeRegExp)
    .join('|')
  return text
    .split(new RegExp(`(${pattern})`, 'i'))
    .map((part, index) => ({ text: part, hit: index % 2 === 1 }))
    .filter(part => part.text)
}
