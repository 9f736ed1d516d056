/** The regions whose documents are accepted, as ISO 3166-1 codes. */
export const regionCodes = `
  CN TW HK MO AD AE AF AG AI AL AM AO AR AS AT AU AW AX AZ BA BB BD BE BF BG BH BI BJ BM BN BO BR BS BT BW
  BY BZ CA CD CF CG CH CI CK CL CM CO CR CU CV CX CY CZ DE DJ DK DM DO DZ EC EE EG ER ES ET FI FJ FK FM FO
  FR GA GB GD GE GF GG GH GI GL GM GN GP GQ GR GT GU GW GY HN HR HT HU ID IE IL IM IN IQ IR IS IT JE JM JO
  JP KE KG KH KI KM KN KP KR KW KY KZ LA LB LC LI LK LR LS LT LU LV LY MA MC MD ME MG MH MK ML MM MN MP MQ
  MR MS MT MU MV MW MX MY MZ NA NC NE NF NG NI NL NO NP NR NU NZ OM PA PE PF PG PH PK PL PM PN PR PS PT PW
  PY QA RE RO RS RU RW SA SB SC SD SE SG SH SI SK SL SM SN SO SR ST SV SY SZ TC TD TG TH TJ TL TM TN TO TR
  TT TV TZ UA UG US UY UZ VA VC VE VG VI VN VU WF WS YE YT ZA ZM ZW
`
  .trim()
  .split(/\s+/)

/** These four have fixed names and come first. The key is a locale or its language. */
const chinaRegionNames: Record<string, Record<string, string>> = {
  'zh-CN': { CN: '中国大陆', TW: '中国台湾', HK: '中国香港', MO: '中国澳门' },
  'zh-TW': { CN: '中國大陸', TW: '中國台灣', HK: '中國香港', MO: '中國澳門' },
  ja: { CN: '中国本土', TW: '中国台湾', HK: '中国香港', MO: '中国マカオ' },
  ko: { CN: '중국 본토', TW: '중국 대만', HK: '중국 홍콩', MO: '중국 마카오' },
  ru: { CN: 'Материковый Китай', TW: 'Тайвань, Китай', HK: 'Гонконг, Китай', MO: 'Макао, Китай' },
  en: { CN: 'Chinese Mainland', TW: 'Taiwan, China', HK: 'Hong Kong, China', MO: 'Macao, China' },
}

export interface Region {
  code: string
  label: string
}

/** All regions, named and sorted in this language. */
export function localizedRegions(locale: string): Region[] {
  const fixed = chinaRegionNames[locale] ?? chinaRegionNames[locale.split('-')[0]] ?? chinaRegionNames.en
  const names = new Intl.DisplayNames(locale, { type: 'region' })
  const { compare } = new Intl.Collator(locale)
  const regions = regionCodes.map(code => ({ code, label: fixed[code] ?? (names.of(code) || code) }))
  return [
    ...regions.filter(({ code }) => code in fixed),
    ...regions.filter(({ code }) => !(code in fixed)).sort((a, b) => compare(a.label, b.label)),
  ]
}

/** The first 60 regions whose name or code contains the text. */
export function filterRegions(regions: Region[], text: string): Region[] {
  const wanted = text.trim().toLowerCase()
  return regions
    .filter(({ code, label }) => [code, label].some(name => name.toLowerCase().includes(wanted)))
    .slice(0, 60)
}
