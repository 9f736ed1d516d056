/*
 * Pins how card usage text is split into prose rules and card blocks, and how map points are
 * written as one line.
 */
import { beforeAll, expect, test } from 'vitest'
import { loadTexts } from '@/texts'
import { addUsageLine, listIgnoredLines, mapUsageLine } from './card-usage'

// The last test expects the Chinese fallback for a nameless place, so the texts must be loaded
// first.
beforeAll(() => loadTexts('zh-CN'))

const clue = '<Clue>\n  <Title>半张车票</Title>\n</Clue>'

test.each([
  ['', []],
  [`  写得文艺一点 \n\n下雨时出环境卡\n${clue}`, ['写得文艺一点']],
  [`show a CLUE at night\n${clue}be brief`, ['be brief']],
  ['show a CLUE at night', ['show a CLUE at night']],
])('the ignored lines of %j', (markup, lines) => expect(listIgnoredLines(markup)).toEqual(lines))

// Trailing blank lines are trimmed before the rule is added, and one blank line separates it from
// a block.
test.each([
  [' \n', '新\n'],
  ['旧\n\n', '旧\n新\n'],
  [clue, `新\n\n${clue}`],
  [`好感<30 时出卡\n\n${clue}`, `好感<30 时出卡\n新\n\n${clue}`],
])('a rule added to %j lands before the first block', (markup, result) =>
  expect(addUsageLine(markup, '新')).toBe(result),
)

test('the places of a map make one line', () => {
  const points = [
    { name: '码头', x: 12, y: 40 },
    { name: '', x: 50, y: 100 },
  ]
  expect(mapUsageLine(points)).toContain('：码头 12,40／某处 50,100；')
})
