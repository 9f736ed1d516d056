/*
 * Checks how message content changes the card's height, and which speakers stand in for missing
 * members. It runs describeCard and layoutCard together with a simple text measure.
 */
import { expect, test } from 'vitest'
import type { ChatShareMessage } from '@/features/conversation/share-stash'
import { describeCard } from './card'
import { layoutCard } from './layout'

const cardOf = (...messages: Partial<ChatShareMessage>[]) =>
  describeCard({
    kind: 'group',
    id: '1',
    roomName: 'Tea',
    memberCount: 0,
    memberAvatars: [],
    messages: messages.map(message => ({
      role: 'assistant',
      type: 'text',
      text: '好',
      imageUrl: '',
      ...message,
    })),
  })

test.each<[string, Partial<ChatShareMessage>[], number]>([
  ['an own message', [{ role: 'me', name: 'Me' }], 549],
  ['a named doll', [{ name: 'Mia' }], 579],
  ['two messages', [{}, {}], 649],
  ['a blank line', [{ text: 'a\n\nb' }], 629],
  ['a wrapped line', [{ text: '好'.repeat(16) }], 589],
])('the card grows with %s', (_, messages, height) => {
  expect(layoutCard(cardOf(...messages), '', new Map(), (text, { size }) => text.length * size).height).toBe(
    height,
  )
})

test('without members, the head shows the first four distinct speakers', () => {
  // The user and the second A are skipped, and E is the fifth speaker.
  const { headAvatars } = cardOf({ role: 'me', name: 'Me' }, ...[...'ABACDE'].map(name => ({ name })))
  expect(headAvatars.map(({ name }) => name).join('')).toBe('ABCD')
})
