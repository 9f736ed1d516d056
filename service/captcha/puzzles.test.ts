import { expect, test } from 'vitest'
import { isSolved, makePuzzle, puzzleTypes } from './puzzles'

/** The gesture that solves the puzzle, ending so many px beside the answer. */
function gesture(type: (typeof puzzleTypes)[number], beside: number) {
  const { puzzle } = makePuzzle(type)
  const { travel, taps } = puzzle
  const track = taps
    ? { trackList: taps.map(({ x, y }) => ({ x: x + beside, y })) }
    : { startX: 40, trackList: [{ x: 40 + travel! + beside, y: 0 }] }
  return isSolved(puzzle, track)
}

test.each(puzzleTypes)('%s accepts an answer only within the tolerance', type => {
  expect(gesture(type, 0)).toBe(true)
  expect(gesture(type, 4)).toBe(true)
  expect(gesture(type, 24)).toBe(false)
  expect(isSolved(makePuzzle(type).puzzle, {})).toBe(false)
})
