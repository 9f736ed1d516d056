/*
 * Checks that an mp3 piece loses its tags and zero padding without losing sound, and pins three
 * estimated durations. Pieces are assembled as bytes from text and number lists, then compared
 * with what should be left after stripping.
 */
import { expect, test } from 'vitest'
import { estimateDuration } from '@/features/voice/duration'
import { stripMp3ContainerNoise } from './reply-audio'

const bytes = (...parts: (string | readonly number[])[]) =>
  new Uint8Array(
    parts.flatMap(part => (typeof part === 'string' ? [...part].map(c => c.charCodeAt(0)) : part)),
  )
const zeros = (count: number) => Array<number>(count).fill(0)
/**
 * None of these bytes is zero, because the stripping cuts zeros at both ends and would otherwise
 * shorten the expected sound.
 */
const sound = [0xff, 0xfb, 9, 9]
// "ID3", version, flags, then the size 257 in seven bits a byte
const id3 = (flags: number) => ['ID3', [4, 0, flags, 0, 0, 2, 1], Array<number>(257).fill(7)] as const

test.each([
  ['the first piece keeps its leading tag', false, bytes(...id3(0), sound), bytes(...id3(0), sound)],
  ['a later piece loses it', true, bytes(...id3(0), sound), bytes(sound)],
  ['with its footer', true, bytes(...id3(0x10), '3DI1234567', sound), bytes(sound)],
  [
    'a closing tag and the padding around it',
    true,
    bytes(zeros(3), sound, zeros(2), 'TAG', zeros(125)),
    bytes(sound),
  ],
  ['nothing but padding', true, bytes(zeros(40)), bytes()],
  ['nothing', false, bytes(), bytes()],
])('%s', (_, stripId3v2, piece, expected) => {
  expect(stripMp3ContainerNoise(piece, stripId3v2)).toEqual(expected)
})

test('the estimated duration is at least one second', () => {
  expect(['', '十个字的一句话就这么', '字'.repeat(30)].map(estimateDuration)).toEqual([1, 2, 5])
})
