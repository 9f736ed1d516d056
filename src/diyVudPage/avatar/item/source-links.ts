import { marketplaceHosts } from '@/config'

/** In the order of testing: an old host of the first lies under a domain of the second. Labels are not translated. */
const marketplaces = [
  { code: 'XIANYU', label: '闲鱼', color: '#c79a00' },
  { code: 'TAOBAO', label: '淘宝', color: '#f06a1d' },
  { code: 'XHS', label: '小红书', color: '#e8384f' },
  { code: 'WEIDIAN', label: '微店', color: '#a8508f' },
] as const

export const detectPlatform = (link: string) =>
  marketplaces.find(({ code }) => marketplaceHosts[code].some(word => link.toLowerCase().includes(word)))

/** The first web link in a text such as a shop's share message; without one, the whole text. */
export const extractUrl = (text: string) => /https?:\/\/[^\s，,、）)】]+/i.exec(text)?.[0] ?? text.trim()

export const isWebLink = (text: string) => /^https?:\/\//i.test(text)
