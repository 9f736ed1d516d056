import type {
  StoryBeat,
  StoryChapter,
  StoryCharacter,
  StoryForkOption,
  StoryScript,
} from '@/api/modules/story'
import { localeStore } from '@/store/locale'
import { t } from '@/texts'
import { isRecord, toText, withSortedFields } from './json'
import { newRegexEntryId, type RegexEntry } from './markup/entries'
import { syncRegexEntries } from './markup/sync'
import { sanitizeThemeVars } from './theme/sanitize'

/** A complete script, as the editor holds it. */
export type Script = StoryScript<RegexEntry>

const maxRegexEntries = 20

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
const recordOf = (value: unknown) => (isRecord(value) ? value : {})
const recordsOf = (value: unknown) => listOf(value).map(recordOf)
/** Not `structuredClone`, which refuses reactive objects. */
const copyOf = <Value>(value: Value) => JSON.parse(JSON.stringify(value)) as Value

export const isFilled = (text: string) => !!text.trim()

export const newOption = (): StoryForkOption => ({ text: '', hint: '' })

export const newBeat = (): StoryBeat => ({ what: '', until: '', fork: false, options: [] })

export const newChapter = (isFirst: boolean): StoryChapter => ({
  title: '',
  interval: isFirst ? '' : 'continuous',
  closing: '',
  sediment: '',
  avoid: [],
  beats: [newBeat()],
})

export const newCharacter = (): StoryCharacter => ({
  id: `c${Date.now().toString(36)}${Math.random().toString(36).slice(2, 6).padEnd(4, '0')}`,
  name: '',
  brief: '',
  setting: '',
  cast: 'model',
  castable: true,
  primary: true,
})

const isBlankBeat = ({ what, until, fork, options }: StoryBeat) =>
  !what && !until && !fork && !options.some(({ text, hint }) => text || hint)

export const isBlankChapter = ({ title, closing, sediment, avoid, beats }: StoryChapter) =>
  !title && !closing && !sediment && !avoid.some(isFilled) && beats.every(isBlankBeat)

export const isBlankCharacter = ({ name, brief, setting }: StoryCharacter) =>
  ![name, brief, setting].some(isFilled)

function normalizeCharacters({ characters, role, mood }: Record<string, unknown>): StoryCharacter[] {
  // Scripts from before there were roles describe their one character in `role` or `mood`.
  if (!listOf(characters).length) return [{ ...newCharacter(), setting: toText(role) || toText(mood) }]
  return recordsOf(characters).map(character => ({
    ...character,
    id: toText(character.id) || newCharacter().id,
    name: toText(character.name),
    brief: toText(character.brief),
    setting: toText(character.setting),
    cast: character.cast === 'reader' ? 'reader' : 'model',
    castable: character.cast !== 'reader' && character.castable !== false,
    primary: character.primary !== false,
  }))
}

function normalizeChapter(chapter: Record<string, unknown>, index: number): StoryChapter {
  const blank = newChapter(index === 0)
  const beats = recordsOf(chapter.beats).map(beat => ({
    what: toText(beat.what),
    until: toText(beat.until),
    fork: !!beat.fork,
    options: recordsOf(beat.options).map(({ text, hint }) => ({ text: toText(text), hint: toText(hint) })),
  }))
  return {
    title: toText(chapter.title),
    interval: (toText(chapter.interval) as StoryChapter['interval']) || blank.interval,
    closing: toText(chapter.closing),
    sediment: toText(chapter.sediment),
    avoid: listOf(chapter.avoid).map(toText),
    beats: beats.length ? beats : blank.beats,
  }
}

const normalizeEntry = (entry: Record<string, unknown>) =>
  ({
    ...entry,
    id: entry.id || newRegexEntryId(),
    enabled: entry.enabled !== false,
    mode: entry.mode === 'custom' ? 'custom' : 'template',
  }) as RegexEntry

const defaultTone = () =>
  t('story.tonePresets')
    .split(',')
    .map(word => word.trim())
    .filter(Boolean)

/** A complete script, sharing nothing with the content, from whatever was stored or handed over. None gives a new script. */
export function normalize(loaded?: unknown): Script {
  const content = copyOf(recordOf(loaded))
  const tone = listOf(content.tone).map(toText)
  const perms = recordOf(content.perms)
  return {
    title: toText(content.title),
    subtitle: toText(content.subtitle),
    lang: toText(content.lang) || localeStore.state.locale,
    cover: toText(content.cover),
    tone: tone.length ? tone : defaultTone(),
    opening: toText(content.opening),
    openingMarkup: toText(content.openingMarkup),
    era: toText(content.era),
    chapters: recordsOf(content.chapters).map(normalizeChapter),
    characters: normalizeCharacters(content),
    relations: toText(content.relations),
    bans: listOf(content.bans).map(toText),
    perms: { wacal: !!perms.wacal, vault: !!perms.vault },
    regexEntries: recordsOf(content.regexEntries).slice(0, maxRegexEntries).map(normalizeEntry),
    panelTheme: sanitizeThemeVars(content.panelTheme).vars,
  }
}

/** A copy for the service, without blank items and without the options of beats that are no forks. */
export function buildContent(edited: Script): Script {
  const script = copyOf(edited)
  return {
    ...script,
    era: script.era.trim(),
    chapters: script.chapters
      .filter(chapter => !isBlankChapter(chapter))
      .map(chapter => ({
        ...chapter,
        avoid: chapter.avoid.filter(isFilled),
        beats: chapter.beats.map(beat => (beat.fork ? beat : { ...beat, options: [] })),
      })),
    characters: script.characters.filter(character => !isBlankCharacter(character)),
    bans: script.bans.filter(isFilled),
    regexEntries: syncRegexEntries(script.openingMarkup, script.regexEntries, newRegexEntryId, script.lang),
    panelTheme: sanitizeThemeVars(script.panelTheme).vars,
  }
}

/**
 * A JSON replacer: the service may trim texts, send null for an empty or missing one, and change the order of fields. Ids
 * are left out, because loading and saving may make them up.
 */
function canonical(key: string, value: unknown) {
  if (key === 'id') return undefined
  if (typeof value === 'string') return value.trim() || undefined
  return isRecord(value) ? withSortedFields(value) : (value ?? undefined)
}

/** Equal for two scripts that would be saved alike. */
export const fingerprintOf = (script: Script): string => JSON.stringify(buildContent(script), canonical)

/** A stored fingerprint as `fingerprintOf` makes it now: an older build may have stored it in another form. */
export const renewFingerprint = (stored?: string): string =>
  stored ? fingerprintOf(normalize(JSON.parse(stored))) : ''

/** Whether any of the story itself is written. The cover, the cards and the theme do not count. */
export const hasText = ({ title, subtitle, opening, era, relations, bans, characters, chapters }: Script) =>
  [title, subtitle, opening, era, relations, ...bans].some(isFilled) ||
  !characters.every(isBlankCharacter) ||
  !chapters.every(isBlankChapter)

const totalLength = (texts: string[]) => texts.reduce((sum, text) => sum + text.length, 0)

/** What a chapter counts towards the body quota. */
export const chapterLength = ({ title, closing, sediment, avoid, beats }: StoryChapter) =>
  totalLength([
    title,
    closing,
    sediment,
    ...avoid,
    ...beats.flatMap(({ what, until, options }) => [
      what,
      until,
      ...options.flatMap(({ text, hint }) => [text, hint]),
    ]),
  ])

export const charactersLength = (characters: StoryCharacter[]) =>
  totalLength(characters.map(({ setting }) => setting))
