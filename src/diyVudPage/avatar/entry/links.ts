import type { GoodsItemRecord, PlanRecord, SalesChannelRecord } from '@/api/modules/catalogue'
import type { Brand } from '@/features/catalogue/records'
import { openPage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { normalizeOutsideLink, openOutsideLink } from '@/utils/app/external-link'

export const openEntryLink = (link: string) =>
  void openOutsideLink(link, {
    invalidTip: t('avatarSelect.itemSubmitLinkInvalid'),
    fallbackTip: t('avatarSelect.copied'),
  })

export const tellLinkPending = (brand: Brand) =>
  showToast(t(brand === 'XHS' ? 'avatarSelect.xhsPending' : 'avatarSelect.taobaoPending'))

export const plannerUrl = ({ planner }: PlanRecord, brand: Brand) =>
  (brand === 'XHS' ? planner?.xhsUrl : planner?.taobaoUrl)?.trim() ?? ''

/** A channel's link always leads to the web. One that could run script or read local data becomes empty. */
export function normalizeGoodsLink(link: string): string {
  if (!normalizeOutsideLink(link)) return ''
  const text = link.trim()
  return /^https?:\/\//i.test(text) ? text : `https://${text.replace(/^\/+/, '')}`
}

export function openChannelLink({ url }: SalesChannelRecord) {
  if (url?.trim()) openEntryLink(normalizeGoodsLink(url))
  else showToast(t('avatarSelect.itemChannelNoUrl'))
}

/** The app's own market is a search in the world. */
export async function openChannel(channel: SalesChannelRecord, { name }: GoodsItemRecord) {
  if (channel.platform !== 'QUENV') openChannelLink(channel)
  else if (!(await openPage('pages/world/index/index', { keyword: name })))
    showToast(t('avatarSelect.itemChannelInnerFail'))
}
