/*
 * Runs importProblem on importer and specifier pairs: the first table expects a message that
 * contains the given words, the second expects undefined. Screen and feature cases also read the
 * real src folder, so moving files there can change a result.
 */
import { expect, test } from 'vitest'
import { importProblem } from './layers.mjs'

test.each([
  ['src/pages/help/index.vue', '../world/chat/chat', 'another screen'],
  ['src/pages/help/index.vue', '@/pages/world/chat/turns/quota', 'another screen'],
  ['src/platform/host.ts', '../api', 'platform may not import from api'],
  ['src/utils/app/theme.ts', '@/features/doll/doll', 'utils may not import from features'],
  ['src/features/conversation/crisis-text.ts', '../call/call-manager', 'depend on each other'],
  ['src/api/call.ts', '../../service/state', 'outside src'],
  ['service/state.ts', '../src/api/call', 'only types'],
])('%s may not import %s', (importer, specifier, reason) => {
  expect(importProblem(importer, specifier)).toContain(reason)
})

// The second case reverses a pair refused above: it passes only while no chain of imports leads
// from conversation back to call.
test.each([
  ['src/pages/world/chat/input/composer.ts', '../turns/quota'],
  ['src/features/call/call-manager.ts', '@/features/conversation/app-chat-client'],
  ['src/store/user.ts', '@/api'],
])('%s may import %s', (importer, specifier) => {
  expect(importProblem(importer, specifier)).toBeUndefined()
})
