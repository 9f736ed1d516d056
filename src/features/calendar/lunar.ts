import { shallowReactive } from 'vue'
import { api } from '@/api'
import type { HolidayOverrides } from '@/api/modules/wacal'
import { dateKey, splitDateKey } from './calendar'
import { lunarDate, type LunarDate } from './lunar-date'
import { solarTerm } from './solar-terms'

export interface LunarDayInfo {
  /** The festival, else the solar term, else the lunar month on its first day, else the lunar day. */
  label: string
  kind: 'fest' | 'term' | 'lmonth' | ''
  rest: boolean
  festival: string
  term: string
  lunarDay: string
  lunarMonth: string
}

const gregorianFestivals: Record<string, string> = {
  '1-1': '元旦',
  '3-8': '妇女节',
  '5-1': '劳动节',
  '6-1': '儿童节',
  '7-1': '建党节',
  '8-1': '建军节',
  '9-10': '教师节',
  '10-1': '国庆节',
}
const lunarFestivals: Record<string, string> = {
  '1-1': '春节',
  '1-15': '元宵',
  '5-5': '端午',
  '7-7': '七夕',
  '8-15': '中秋',
  '9-9': '重阳',
  '12-8': '腊八',
}
const statutoryFestivals = ['元旦', '春节', '清明', '劳动节', '端午', '中秋', '国庆节']

const monthName = ({ month, leap }: LunarDate) =>
  `${leap ? '闰' : ''}${'正二三四五六七八九十冬腊'[month - 1]}月`
const dayName = ({ day }: LunarDate) =>
  day % 10
    ? '初十廿'[Math.floor(day / 10)] + '一二三四五六七八九'[(day % 10) - 1]
    : `${'初二三'[day / 10 - 1]}十`

const holidayOverrides = shallowReactive<HolidayOverrides>({})

/** Never rejects: without the overrides only the statutory festivals are rest days. */
export async function loadHolidayConfig(): Promise<void> {
  const reply = await api.wacal.holidayConfig().catch(() => undefined)
  if (typeof reply?.data === 'object') Object.assign(holidayOverrides, reply.data)
}

/** `month` counts from 1. A day outside the lunar table has no lunar names. */
function lunarDayInfo(year: number, month: number, day: number): LunarDayInfo {
  const lunar = lunarDate(year, month, day)
  const [lunarDay, lunarMonth] = lunar ? [dayName(lunar), monthName(lunar)] : ['', '']
  const term = lunar ? solarTerm(year, month, day) : ''
  const festival =
    gregorianFestivals[`${month}-${day}`] ??
    (lunar && !lunar.leap ? lunarFestivals[`${lunar.month}-${lunar.day}`] : undefined) ??
    (term === '清明' ? term : '')
  const override = holidayOverrides[dateKey(year, month - 1, day)] ?? {}

  const labels = [
    ['fest', (!override.work && override.name) || festival],
    ['term', term],
    ['lmonth', lunar?.day === 1 ? lunarMonth : ''],
  ] as const
  const [kind, label] = labels.find(([, label]) => label) ?? (['', lunarDay] as const)
  const rest = !override.work && (!!override.rest || statutoryFestivals.includes(festival))
  return { label, kind, rest, festival: festival || override.name || '', term, lunarDay, lunarMonth }
}

export function lunarInfoOfKey(key: string): LunarDayInfo {
  const { year, month, day } = splitDateKey(key)
  return lunarDayInfo(year, month, day)
}
