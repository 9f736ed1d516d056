import type { StoryBeat, StoryChapter, StoryCharacter } from '@/api/modules/story'
import { newCharacter, newOption } from '@/features/story/script'
import { forkOptions } from './gaps'

export const maxOtherCharacters = 10

/** Does nothing past either end. */
export function move<Item>(items: Item[], index: number, delta: -1 | 1) {
  if (index + delta in items) items.splice(index + delta, 0, ...items.splice(index, 1))
}

function fixIntervals(chapters: StoryChapter[]) {
  chapters.forEach((chapter, index) => (chapter.interval = index ? chapter.interval || 'continuous' : ''))
}

export function moveChapter(chapters: StoryChapter[], index: number, delta: -1 | 1) {
  move(chapters, index, delta)
  fixIntervals(chapters)
}

export function dropChapter(chapters: StoryChapter[], index: number) {
  chapters.splice(index, 1)
  fixIntervals(chapters)
}

export function toggleFork(beat: StoryBeat) {
  beat.fork = !beat.fork
  while (beat.fork && beat.options.length < forkOptions.min) beat.options.push(newOption())
}

export const hasPrimaryRoom = (characters: StoryCharacter[], primaryMax: number) =>
  characters.filter(({ primary }) => primary).length < primaryMax

export const canAddCharacter = (characters: StoryCharacter[]) =>
  characters.filter(({ cast }) => cast !== 'reader').length < maxOtherCharacters

export function addCharacter(characters: StoryCharacter[], primaryMax: number) {
  characters.push({ ...newCharacter(), primary: hasPrimaryRoom(characters, primaryMax) })
}

export function addReaderCharacter(characters: StoryCharacter[]) {
  characters.push({ ...newCharacter(), cast: 'reader', castable: false })
}

export function removeCharacter(characters: StoryCharacter[], index: number) {
  characters.splice(index, 1)
  if (!characters.length) characters.push(newCharacter())
}

export function giveToReader(characters: StoryCharacter[], index: number) {
  for (const character of characters) character.cast = 'model'
  Object.assign(characters[index], { cast: 'reader', castable: false })
}

export const appendBlock = (text: string, block: string) =>
  `${[text.trimEnd(), block].filter(Boolean).join('\n\n')}\n`
