/*
 * Sends visit through the app's routes under poor conditions: no login, failing calls, an empty or
 * hostile id, and a running call. The conditions are set when the app opens, and visit does the
 * walking and checking.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { callRoute } from '../../src/shell/routes'
import { openApp } from '../support'
import type { AppOptions } from '../support/app'
import { allRoutes } from './routes'
import { everyPage, isCall, visit } from './visit'

/**
 * Other requests under the same path pass through, so the failure is limited to what isCall
 * accepts.
 */
const failEveryCall = (page: Page) =>
  page.route('**/chat/**', route =>
    isCall(route.request()) ? route.fulfill({ status: 502, body: 'Bad Gateway' }) : route.continue(),
  )

test.each<[string, AppOptions & { id?: string }]>([
  ['for a visitor', { signedIn: false, storage: { hasWatchedNewUserOnboarding: true } }],
  ['while the service fails', { prepare: failEveryCall }],
  ['without an id', { id: '' }],
  ['with a hostile id', { id: `../<img src=x onerror="throw 1">%'#/__proto__` }],
])('every page is usable %s', everyPage, async (_, { id, ...options }) => {
  await visit(await openApp(options), allRoutes, { id })
})

test('every page is usable during a call, and none of them ends it', everyPage, async () => {
  const app = await openApp()
  await visit(app, [callRoute])
  await app.page.getByRole('timer').waitFor()
  // Kept to compare by identity at the end: a call that dropped and was dialled again would have
  // another connection.
  const { connection } = app.service.calls
  await visit(
    app,
    allRoutes.filter(route => route !== callRoute),
  )
  await app.go('/pages/help/index')
  await app.page.locator('.call-bubble').waitFor()
  expect(app.service.calls.connection).toBe(connection)
})
