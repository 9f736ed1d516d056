/** Two a month, from January: the constant of the formula for 2000 to 2099, and the minutes since the first term. */
// prettier-ignore
const terms: [name: string, constant: number, minutes: number][] = [
  ['小寒', 5.4055, 0], ['大寒', 20.12, 21208], ['立春', 3.87, 42467], ['雨水', 18.73, 63836],
  ['惊蛰', 5.63, 85337], ['春分', 20.646, 107014], ['清明', 4.81, 128867], ['谷雨', 20.1, 150921],
  ['立夏', 5.52, 173149], ['小满', 21.04, 195551], ['芒种', 5.678, 218072], ['夏至', 21.37, 240693],
  ['小暑', 7.108, 263343], ['大暑', 22.83, 285989], ['立秋', 7.5, 308563], ['处暑', 23.13, 331033],
  ['白露', 7.646, 353350], ['秋分', 23.042, 375494], ['寒露', 8.318, 397447], ['霜降', 23.438, 419210],
  ['立冬', 7.438, 440795], ['小雪', 22.36, 462224], ['大雪', 7.18, 483532], ['冬至', 21.94, 504758],
]

/** Terms so near midnight that the formula is a day off. */
const corrections: Record<string, number> = {
  '2002 立秋': 1,
  '2008 小满': 1,
  '2016 小暑': 1,
  '2019 小寒': -1,
  '2021 冬至': -1,
  '2026 雨水': -1,
  '2082 大寒': 1,
  '2089 霜降': 1,
  '2089 立冬': 1,
}

const tropicalYearMs = 31_556_925_974.7
const firstTermOf1900 = Date.UTC(1900, 0, 6, 2, 5)

function dayOfTerm(year: number, index: number): number {
  const [name, constant, minutes] = terms[index]
  if (year < 2000 || year > 2099)
    return new Date(firstTermOf1900 + tropicalYearMs * (year - 1900) + minutes * 60_000).getUTCDate()
  const years = year - 2000
  const leapDays = Math.floor((index < 4 ? years - 1 : years) / 4)
  return Math.floor(0.2422 * years + constant) - leapDays + (corrections[`${year} ${name}`] ?? 0)
}

/** The solar term that falls on a day, or an empty text. `month` counts from 1. */
export function solarTerm(year: number, month: number, day: number): string {
  const index = [2 * month - 2, 2 * month - 1].find(index => dayOfTerm(year, index) === day)
  return index === undefined ? '' : terms[index][0]
}
