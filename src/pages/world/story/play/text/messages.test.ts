import { expect, test } from 'vitest'
import type { CardPanel } from '@/features/story/markup/entries'
import { findGeneratedMessage, withoutRepeatedPanels, type NarrationItem, type ShownPanels } from './messages'

const user = (id: number) => ({ id, role: 'user', content: '问' })
const told = (id: number | undefined, content = '答') => ({ id, role: 'assistant', content })
const before = [told(1), user(2), told(3)]

test.each([
  ['the last of several added', [...before, user(4), told(5), told(6), user(7)], 5],
  ['a new version under a new id', [told(1), user(2), told(9)], 2],
  ['an old message with new text', [told(1, '改'), user(2), told(3)], 0],
  ['a message without an id', [told(1), told(undefined)], 1],
  ['nothing when only the user was added', [...before, user(4)], -1],
])('the generated message is %s', (_, after, index) => {
  expect(findGeneratedMessage(before, after)).toBe(index)
})

test('a card shows again only with other values, and never while hidden', () => {
  const card = (id: string, value: string): NarrationItem => ({
    kind: 'panel',
    panel: { id, values: [value] } as CardPanel,
  })
  const messages = [
    [card('a', '1'), card('a', '1'), card('b', '1'), card('hidden', '1')],
    [card('a', '1'), card('b', '2'), card('', '1')],
    [card('b', '1'), card('card', '1')],
  ]
  let panels: ShownPanels = new Map()
  const kept = messages.map(message => {
    const { items, shown } = withoutRepeatedPanels(message, panels, ['hidden'])
    panels = shown
    return items.map(item => message.indexOf(item))
  })
  expect(kept).toEqual([[0, 2], [1, 2], [0]])
})
