import type { MemberPlan, MemberPlanType } from '@/api/modules/member'
import { formatYuan } from '@/features/payment/price'
import { t } from '@/texts'
import { parseTime } from '@/utils/format/time'
import { isOn } from '@/utils/format/values'

const typeLabels: Partial<Record<MemberPlanType, string>> = {
  MONTHLY: 'member.planMonthly',
  QUARTERLY: 'member.planQuarterly',
  YEARLY: 'member.planYearly',
}

const isYearly = (plan: MemberPlan) => plan.durationMonths >= 12
export const isOnSale = (plan: MemberPlan) => isOn(plan.available ?? true)

/** A membership never renews itself, so that plan is not offered. */
export const visiblePlans = (plans: MemberPlan[]) => plans.filter(plan => plan.planType !== 'AUTO_MONTHLY')

export function defaultPlan(plans: MemberPlan[]): MemberPlan | undefined {
  const onSale = plans.filter(isOnSale)
  return onSale.find(isYearly) ?? onSale[0] ?? plans[0]
}

export function describePlan(plan: MemberPlan) {
  const { planType, durationMonths: months, priceCents } = plan
  const label = typeLabels[planType]
  const name = plan.name || (label ? t(label) : planType)
  return {
    name,
    /** Stands beside the length in months, which a name like "3 months" would repeat. */
    nameBesideLength: /^\d/.test(name) ? t('member.plusName') : name,
    months,
    price: formatYuan(priceCents),
    unit: t(isYearly(plan) ? 'member.perYear' : months >= 3 ? 'member.perQuarter' : 'member.perMonth'),
    note:
      months > 1 ? `¥${Math.round(priceCents / months / 100)}${t('member.perMonth')}` : t('member.flexible'),
    tag: plan.recommend ? t('member.recommend') : isYearly(plan) ? t('member.bestValue') : '',
  }
}

export const daysLeft = (expireTime?: string | null) =>
  Math.max(0, Math.ceil(((parseTime(expireTime) ?? 0) - Date.now()) / 86_400_000))

/** The yearly plan, offered to a member with less than 90 days left. Amounts are in yuan. */
export function yearlyOffer(plans: MemberPlan[], days: number) {
  const plan = days > 0 && days < 90 && plans.find(isYearly)
  if (!plan) return undefined
  const monthly = plans.find(({ durationMonths }) => durationMonths === 1)
  const savedCents = monthly ? monthly.priceCents * plan.durationMonths - plan.priceCents : 0
  return {
    plan,
    saving: Math.max(0, Math.round(savedCents / 100)),
    total: formatYuan(plan.priceCents),
    perMonth: (plan.priceCents / 100 / 12).toFixed(2),
  }
}
