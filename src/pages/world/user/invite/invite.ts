import type { InviteInfo, InvitePromo, InviteRewardTier } from '@/api/modules/invite'
import { localeStore } from '@/store/locale'
import { t } from '@/texts'
import { formatDate } from '@/utils/format/time'

/** The service writes its promotion and reward texts in simplified Chinese only. */
const showsServiceTexts = () => localeStore.state.locale === 'zh-CN'

/** The tier being worked towards (the last one once all are reached), the one after it, and what is missing. */
export function inviteProgress({ tiers, validCount = 0 }: InviteInfo) {
  const given = tiers ?? []
  const all: InviteRewardTier[] = given.some(({ threshold }) => threshold === 1)
    ? given
    : [{ threshold: 1 }, ...given]
  const index = all.findIndex(({ threshold }) => threshold > validCount)
  if (index < 0) return { curTier: all.at(-1)!, nextTier: undefined, curRemain: 0 }
  return { curTier: all[index], nextTier: all.at(index + 1), curRemain: all[index].threshold - validCount }
}

export function localizedRewardDesc(threshold: number, description?: string | null): string {
  if (description && showsServiceTexts()) return description
  return [1, 5, 10, 30].includes(threshold) ? t(`invite.rewardTier${threshold}`) : t('invite.rewardGeneric')
}

export function invitePromo({ promo }: InviteInfo): InvitePromo {
  const given = (showsServiceTexts() && promo) || {}
  return {
    brandName: given.brandName || t('invite.promoBrand'),
    titleLine1: given.titleLine1 || t('invite.promoTitleLine1'),
    titleLine2: given.titleLine2 || t('invite.promoTitleLine2'),
    pill: given.pill || t('invite.promoPill'),
    bullets: given.bullets?.length ? given.bullets : [t('invite.promoBullet1'), t('invite.promoBullet2')],
    scanTitle: given.scanTitle || t('invite.promoScanTitle'),
    scanSub: given.scanSub || t('invite.promoScanSub'),
  }
}

/** "03-07" */
export const formatMonthDay = (time: unknown) => formatDate(time).slice(5)

const avatarPalette = ['#e4d3ac,#cf9f3f', '#e8cdb0,#c79b63', '#e7c19c,#c78a52', '#d9b7a0,#b47f5a']

/** The same nickname always gets the same background. */
export function letterAvatar(nickname?: string | null) {
  const name = nickname || t('invite.friendInitial')
  const sum = name.split('').reduce((sum, character) => (sum + character.charCodeAt(0)) % 997, 0)
  return { text: [...name][0], background: `linear-gradient(135deg,${avatarPalette[sum % 4]})` }
}

/** The service's reason for refusing a code, unless there is none or the user may not read Chinese. */
export function resolveFailMessage(message: string): string {
  const isForeign = /[\u3400-\u9fff]/.test(message) && !localeStore.state.locale.startsWith('zh')
  return (!isForeign && message.trim()) || t('settings.fillInviteInvalid')
}
