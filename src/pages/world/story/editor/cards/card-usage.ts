import {
  cardMentionWords,
  listCardBlocks,
  listCardRoots,
  replaceCardBlocks,
} from '@/features/story/markup/grammar'
import { t } from '@/texts'

/** The prose lines that name no card, which the service drops from the card usage. */
export function listIgnoredLines(markup: string): string[] {
  const mentions = [...cardMentionWords, ...listCardRoots(markup).map(root => root.toLowerCase())]
  return replaceCardBlocks(markup, '\n')
    .split('\n')
    .map(line => line.trim())
    .filter(line => line && !mentions.some(word => line.toLowerCase().includes(word)))
}

/** Adds a rule after the other rules, before the first card block. */
export function addUsageLine(markup: string, line: string): string {
  const start = listCardBlocks(markup).at(0)?.index ?? -1
  const rules = (start < 0 ? markup : markup.slice(0, start)).trimEnd()
  return `${rules && `${rules}\n`}${line}\n${start < 0 ? '' : `\n${markup.slice(start)}`}`
}

/** A place on a map, in percent of the picture from its top left corner. */
export interface BoardPoint {
  name: string
  x: number
  y: number
}

export const mapUsageLine = (points: readonly BoardPoint[]) =>
  t('story.cardUsage.mapInstruction', [
    points.map(({ name, x, y }) => `${name || t('story.cardUsage.somewhere')} ${x},${y}`).join('／'),
  ])
