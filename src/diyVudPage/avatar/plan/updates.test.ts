/*
 * Pins down how a raw update is prepared for display: where clamping starts, how times are
 * rewritten, and which key an update without an id gets.
 */
import { expect, test } from 'vitest'
import { normalizeUpdate } from './updates'

// Six lines still fit, the last line break being trimmed.
test.each([
  [{ content: ` ${'字'.repeat(120)} ` }, { clampable: false }],
  [{ content: '字'.repeat(121) }, { clampable: true }],
  [{ content: '行\n'.repeat(6) }, { clampable: false }],
  [{ content: '行\n'.repeat(7) }, { clampable: true }],
  [{ publishTime: '2026-07-05T09:03:07.120Z' }, { timeText: '2026-7-5 09:03:07' }],
  [{ publishTime: '七月初' }, { timeText: '七月初' }],
  [
    { id: '', images: ['', 'a'] },
    { key: '2-3', images: ['a'] },
  ],
])('update %#', (record, expected) => {
  expect(normalizeUpdate(record, 2, 3)).toMatchObject(expected)
})
