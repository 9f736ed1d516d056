import { describe, expect, test } from 'vitest'
import type { MemberInfo } from '@/api/modules/member'
import { dialogueText, parseDialogue, type Line } from './dialogue-text'
import { createNumberedTabs } from './numbered-tabs'
import { findExceededLimit, worldbookLimits } from './worldbook-limits'

const user = (text: string): Line => ({ role: 'user', text })
const doll = (text: string): Line => ({ role: 'assistant', text })

describe('dialogue texts', () => {
  test.each([
    [[], '[]'],
    [[user('a'), user('b'), doll('c')], '[{"user":"a"},{"user":"b","assistant":"c"}]'],
    [
      [doll('a'), user('b'), doll('c'), doll(' d')],
      '[{"assistant":"a"},{"user":"b","assistant":"c"},{"assistant":" d"}]',
    ],
  ])('%j is saved as %s and read back', (lines, text) => {
    expect(dialogueText(lines)).toBe(text)
    expect(parseDialogue(text)).toEqual(lines)
  })

  test.each([
    ['[{"assistant": "a", "user": 5, "mood": "shy"}, {}, null, "x"]', [user('5'), doll('a')]],
    ['{"user":"a"}', []],
    ['not JSON', []],
  ])('%s is sent back as it came until it is edited', (stored, lines) => {
    expect(parseDialogue(stored)).toEqual(lines)
    expect(dialogueText(lines, stored)).toBe(stored)
    expect(dialogueText([user('new')], stored)).toBe('[{"user":"new"}]')
  })
})

test('removing a tab selects its neighbour, and its number is not used again', () => {
  const tabs = createNumberedTabs<object>()
  tabs.reset([{}, {}, {}])
  tabs.selectedNumber = 2
  tabs.removeSelected()
  expect(tabs.selectedNumber).toBe(3)
  tabs.removeSelected()
  expect(tabs.selectedNumber).toBe(1)
  tabs.add({})
  expect(tabs.items.map(({ number }) => number)).toEqual([1, 4])
})

describe('world book limits', () => {
  test.each<[MemberInfo, boolean, object]>([
    [{}, false, { entries: 50, name: 50, keywords: 200, content: 500, total: 2000 }],
    [{}, true, { entries: 100, content: 5000, total: 10_000 }],
    [{ currentBenefits: { worldbookMaxEntries: '3' }, worldbookMaxEntries: 9 }, true, { entries: 3 }],
    [{ currentBenefits: { worldbookMaxEntries: -1 }, worldbookMaxEntries: 9 }, false, { entries: 9 }],
    [
      { worldbookTotalMaxChars: 0, worldbookEntryMaxChars: null },
      false,
      { total: Infinity, content: Infinity },
    ],
  ])('%j, plus: %s', (info, isPlus, limits) => expect(worldbookLimits(info, isPlus)).toMatchObject(limits))

  const entry = (entryName = '', entryKeywords = '', entryContent = '') => ({
    entryName,
    entryKeywords,
    entryContent,
  })
  test.each([
    [[entry('ab', 'x,y', 'abc'), entry('', '', 'ab')], undefined],
    [[entry('too long'), entry(), entry()], { limit: 'entries' }],
    [[entry('', 'x,y,z'), entry('abc')], { limit: 'name', index: 1 }],
    [[entry('', '', 'abcd'), entry('', 'x,y,z')], { limit: 'keywords', index: 1 }],
    [[entry('', '', 'abcd'), entry('', '', 'abcd')], { limit: 'content', index: 0 }],
    [[entry('', '', 'abc'), entry('', '', 'abc')], { limit: 'total' }],
  ])('%j exceeds %j', (entries, exceeded) =>
    expect(findExceededLimit(entries, { entries: 2, name: 2, keywords: 3, content: 3, total: 5 })).toEqual(
      exceeded,
    ),
  )
})
