/** Stands in for the story model: stock passages, mixed with the script's beats, forks and cards. */
import type { StoryScript } from '../../src/api/modules/story'
import { languageFor, type Reader } from '../language'
import { pick } from '../records'
import narration from './narration.json' with { type: 'json' }

export const stockFor = (reader: Reader) => narration[languageFor(reader)]

/** Where a play stands: the chapter and the narrations written in it, both counted from 0. */
export interface Position {
  chapter: number
  turn: number
}

/** Fills the time and the season into an author's text, whose language is `lang`. */
export const fillSlots = (text: string, lang: string) =>
  text
    .replaceAll('{{now}}', new Date().toTimeString().slice(0, 5))
    .replaceAll(
      '{{season}}',
      pick(stockFor({ locale: lang }).seasons, Math.floor((new Date().getMonth() + 1) / 3)),
    )

const beatsOf = (script: StoryScript, chapter: number) => script.chapters.at(chapter)?.beats ?? []

/** A story without chapters goes on until it is finished. */
export const turnsIn = (script: StoryScript, chapter: number) =>
  script.chapters.length ? Math.max(3, beatsOf(script, chapter).length) : Infinity

/** Each `version` of a turn reads differently. Every second turn has a card. */
export function narrate(
  reader: Reader,
  script: StoryScript,
  { chapter, turn }: Position,
  speakers: string[],
  version = 0,
): string {
  const stock = stockFor(reader)
  const cards = script.openingMarkup.match(/<(\w+)>\s*<[^]*?<\/\1>/g) ?? [stock.card]
  return [
    fillSlots(beatsOf(script, chapter).at(turn)?.what ?? '', script.lang),
    pick(stock.passages, 3 * chapter + turn + 4 * version).replaceAll('{name}', pick(speakers, turn)),
    turn % 2 ? pick(cards, chapter + (turn - 1) / 2) : '',
    turn === turnsIn(script, chapter) - 1 ? stock.closing : '',
  ]
    .filter(Boolean)
    .join('\n\n')
}

/** The author's fork before its beat is played; a chapter without one gets a stock fork after its first turn. */
export function forkAt(reader: Reader, script: StoryScript, { chapter, turn }: Position) {
  const beats = beatsOf(script, chapter)
  if (beats.some(beat => beat.fork)) return beats.at(turn)?.fork ? beats[turn].options : undefined
  return turn % 4 === 1 ? stockFor(reader).forks : undefined
}

export const sceneAt = (reader: Reader, chapter: number) => pick(stockFor(reader).scenes, chapter)

/** Three suggestions; each round gives others than the one before. */
export const inspirations = (reader: Reader, round: number) =>
  [0, 1, 2].map(n => pick(stockFor(reader).inspirations, 3 * round + n))
