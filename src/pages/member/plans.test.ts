import { afterEach, expect, test, vi } from 'vitest'
import type { MemberPlan } from '@/api/modules/member'
import { daysLeft, defaultPlan, visiblePlans, yearlyOffer } from './plans'

const monthly: MemberPlan = { planType: 'MONTHLY', durationMonths: 1, priceCents: 3000 }
const yearly: MemberPlan = { planType: 'YEARLY', durationMonths: 12, priceCents: 24800 }
const offSale = (plan: MemberPlan) => ({ ...plan, available: false })

afterEach(() => vi.useRealTimers())

test.each([
  [[monthly, yearly], 'YEARLY'],
  [[offSale(yearly), monthly], 'MONTHLY'],
  [[offSale(monthly), offSale(yearly)], 'MONTHLY'],
  [[{ ...monthly, planType: 'AUTO_MONTHLY' }], undefined],
])('the default plan (%#)', (plans, planType) => {
  expect(defaultPlan(visiblePlans(plans))?.planType).toBe(planType)
})

test.each([
  ['2030-01-01 12:00:00', 1, true],
  ['2030-03-31T00:00:00', 89, true],
  ['2030-04-01 00:00:00', 90, false],
  ['2029-12-31 00:00:00', 0, false],
  [null, 0, false],
])('a membership until %s has %i days left; yearly offer: %s', (expireTime, days, isOffered) => {
  vi.setSystemTime(new Date(2030, 0, 1, 0, 30))
  expect(daysLeft(expireTime)).toBe(days)
  expect(!!yearlyOffer([monthly, yearly], days)).toBe(isOffered)
})

test('the yearly offer saves something only against a monthly plan', () => {
  expect(yearlyOffer([monthly, yearly], 5)).toMatchObject({ saving: 112, total: '248', perMonth: '20.67' })
  expect(yearlyOffer([yearly], 5)?.saving).toBe(0)
})
