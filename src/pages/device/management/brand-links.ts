/*
 * Turns a link into a list of URLs to try in turn, the brand's app links before the plain link,
 * and leaves the opening to the platform. App links are built from the normalized link, so an
 * address typed without a scheme can get them too.
 */
import { taobaoLinkHost } from '@/config'
import { openFirstExternal } from '@/platform/external'
import { encodeText } from '@/shell/url'
import { normalizeOutsideLink } from '@/utils/app/external-link'

export type Brand = 'taobao' | 'xiaohongshu' | 'xiaohongshu-shop'

const buildTaobaoDeepLinks = (url: string) =>
  ['tbopen', 'taobao'].map(
    scheme => `${scheme}://${taobaoLinkHost}/tbopen/index.html?h5Url=${encodeText(url)}`,
  )

function buildXhsDeepLink(url: string, isShop: boolean): string {
  // The id ends at the first character that is neither a letter nor a digit, and case is ignored:
  // `/Explore/9c?x` gives the note 9c.
  const note = /\/(?:explore|discovery\/item)\/([a-z\d]+)/i.exec(url)?.[1]
  const account = /\/user\/profile\/([a-z\d]+)/i.exec(url)?.[1]
  const goods = /\/(?:goods-detail|page\/goods)\/([a-z\d]+)/i.exec(url)?.[1]
  if (note) return `xhsdiscover://item/${note}`
  if (account) return `xhsdiscover://user/${account}${isShop ? '?tab=goods' : ''}`
  if (goods) return `xhsdiscover://page/goods/${goods}`
  // An address of no known shape is passed whole as a parameter, so it has to be encoded.
  return `xhsdiscover://webview?link=${encodeText(url)}`
}

/** Only a web URL needs them: any other already names its app. */
function buildBrandDeepLinks(url: string, brand?: Brand): string[] {
  if (!brand || !/^https?:\/\//i.test(url)) return []
  return brand === 'taobao'
    ? buildTaobaoDeepLinks(url)
    : [buildXhsDeepLink(url, brand === 'xiaohongshu-shop')]
}

/** Opens a link in the brand's app, or in the browser when that app is missing. */
export function openBrandLink(link: string, brand?: Brand): Promise<void> {
  const own = normalizeOutsideLink(link)
  return openFirstExternal(
    [...buildBrandDeepLinks(own, brand), own].map(url => ({
      url,
      packageName: /^(xhsdiscover|xiaohongshu):\/\//i.test(url) ? 'com.xingin.xhs' : undefined,
    })),
  )
}
