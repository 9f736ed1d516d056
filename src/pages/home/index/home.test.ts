import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { api } from '@/api'
import { userStore } from '@/store/user'
import { createDeck, orderDeck } from './deck/deck'
import { registrationTime } from './guide'
import { holdMenuPlace, holdOptionAt } from './deck/hold-menu'
import { readCardPlace } from './controls/intimacy'
import { normalizeDollOpacity } from './deck/opacity'
import { swipeStep } from './deck/swipe'
import { welcomeLetters } from './controls/welcome'

test.each([
  [-42, 0, 1],
  [42, 31, -1],
  [-41, 0, 0],
  [60, 45, 0],
])('a swipe by %i, %i turns the deck by %i', (dx, dy, step) => {
  expect(swipeStep(dx, dy)).toBe(step)
})

test('pinned dolls come first in pin order, then the others in the order of the service', () => {
  const agents = [{ agentId: 1 }, { id: 2, citedCnt: '0' }, { agentId: '3', citedCnt: 2 }, { agentId: 4 }]
  const deck = orderDeck(agents, ['4', '9', '2'])
  expect(deck.map(doll => doll.agentId)).toEqual(['4', '2', '1', '3'])
  expect(deck.map(doll => doll.canDelete)).toEqual([true, true, true, false])
})

test('the page opens on a doll that is newer than the cached list', async () => {
  vi.stubGlobal('requestAnimationFrame', vi.fn())
  vi.spyOn(api.pin, 'list').mockResolvedValue({ data: [] })
  const list = vi.spyOn(api.agent, 'getAgentList')
  userStore.setToken('token')
  const open = async (id: string, agents: string[]) => {
    list.mockResolvedValue({ data: agents.map(agentId => ({ agentId })) })
    const deck = effectScope().run(() => createDeck(id))!
    await deck.load()
    return deck.current?.agentId
  }
  expect([await open('', ['a', 'b']), await open('new', ['a', 'b', 'new'])]).toEqual(['a', 'new'])
  userStore.clearAuth()
})

const screen = { width: 375, height: 667, inset: 20 }
test.each([
  ['at the left edge', { x: 5, y: 360 }, { left: 12, top: 248 }],
  ['at the right edge', { x: 370, y: 360 }, { left: 43, top: 248 }],
  ['at the top', { x: 188, y: 60 }, { left: 28, top: 28 }],
  ['at the bottom', { x: 188, y: 660 }, { left: 28, top: 455 }],
])('the position of the menu for a press %s', (_, finger, place) => {
  expect(holdMenuPlace(finger, screen)).toEqual({ ...place, width: 320 })
})

test.each([
  [{ x: 14, y: 102 }, 'pin'],
  [{ x: 172, y: 130 }, 'opacity'],
  [{ x: 330, y: 168 }, 'delete'],
  [{ x: 172, y: 101 }, undefined],
  [{ x: 172, y: 169 }, undefined],
  [{ x: 331, y: 130 }, undefined],
])('the finger at %o is on %s', (finger, option) => {
  expect(holdOptionAt(finger, { left: 12, top: 100, width: 320 })).toBe(option)
})

test('a welcome text is cut at 30 code points', () => {
  expect(welcomeLetters('🌙'.repeat(30)).join('')).toBe('🌙'.repeat(30))
  expect(welcomeLetters('🌙'.repeat(31)).join('')).toBe('🌙'.repeat(30) + '…')
  expect(welcomeLetters(null)).toEqual([])
})

test('invalid stored values are ignored', () => {
  expect([150, -5, 33.6, 'x'].map(normalizeDollOpacity)).toEqual([100, 0, 34, 100])
  expect([{ x: 0.95, y: 0 }, { x: 0.96, y: 0.1 }, { x: 0.1 }, 'x', undefined].map(readCardPlace)).toEqual([
    { x: 0.95, y: 0 },
    undefined,
    undefined,
    undefined,
    undefined,
  ])
})

test.each([
  [{ createDate: '2026-01-08 09:30:00.0' }, new Date(2026, 0, 8, 9, 30).getTime()],
  [{ createTime: 1767225600000 }, 1767225600000],
  [{ registerDate: 'unknown' }, 0],
  [{}, 0],
])('%o signed up at %i', (user, time) => {
  expect(registrationTime(user)).toBe(time)
})
