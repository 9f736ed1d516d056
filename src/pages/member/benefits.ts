import {
  BookAudio,
  CalendarCheck,
  House,
  Image,
  MessageCircle,
  Mic,
  PenLine,
  Sparkles,
} from 'lucide-vue-next'
import type { Component } from 'vue'
import type { MemberInfo } from '@/api/modules/member'
import { t } from '@/texts'
import { formatCount } from '@/utils/format/numbers'

export interface BenefitRow {
  icon: Component
  title: string
  description: string
  value?: string
}

const row = (icon: Component, titleKey: string, description: string, value?: string): BenefitRow => ({
  icon,
  title: t(titleKey),
  description,
  value,
})

const scriptVoice = (value?: string) =>
  row(BookAudio, 'member.benefitScriptVoiceTitle', t('member.benefitScriptVoiceDesc'), value)
const voice = (value?: string) => row(Mic, 'member.benefitVoiceTitle', t('member.benefitVoiceDesc'), value)
const models = (value?: string) =>
  row(Sparkles, 'member.benefitModelTitle', t('member.benefitModelDesc'), value)

const limitsInForce = (info: MemberInfo) => info.currentBenefits ?? info

/** What joining would change. */
export function offerRows({
  normalBenefits: normal,
  memberBenefits: member,
  currentBenefits: current,
}: MemberInfo) {
  const counts = (key: string, from: unknown, to: unknown) =>
    t(key, { normal: formatCount(from), member: formatCount(to) })
  const plain = (key: string, from?: number | null, to?: number | null) =>
    t(key, { normal: from ?? 0, member: to ?? 0 })
  return [
    row(
      MessageCircle,
      'member.benefitChatTitle',
      counts('member.benefitChatDesc', current?.dailyChatCharLimit, member?.dailyChatCharLimit),
    ),
    row(
      House,
      'member.benefitAgentTitle',
      plain('member.benefitAgentDesc', normal?.agentMaxCount, member?.agentMaxCount),
    ),
    row(
      PenLine,
      'member.benefitPersonaTitle',
      counts('member.benefitPersonaDesc', normal?.personaMaxChars, member?.personaMaxChars),
    ),
    scriptVoice(),
    row(
      Image,
      'member.benefitImageTitle',
      plain('member.benefitImageDesc', current?.dailyImageLimit, member?.dailyImageLimit),
    ),
    row(
      CalendarCheck,
      'member.benefitCheckinTitle',
      plain(
        'member.benefitCheckinDesc',
        normal?.checkinTileMultiplier ?? 1,
        member?.checkinTileMultiplier ?? 2,
      ),
    ),
    voice(),
    models(),
  ]
}

/** What a member has. */
export function rightsRows(info: MemberInfo) {
  const limits = limitsInForce(info)
  const dolls = t('member.rightAgentValue', { count: limits.agentMaxCount ?? 0 })
  const persona = t('member.rightPersonaValue', { chars: formatCount(limits.personaMaxChars) })
  const checkin = t('member.rightCheckinValue', {
    multiplier: info.currentBenefits?.checkinTileMultiplier ?? 2,
  })
  const opened = t('member.opened')
  return [
    row(House, 'member.benefitAgentTitle', t('member.rightAgentDesc'), dolls),
    row(PenLine, 'member.benefitPersonaTitle', t('member.rightPersonaDesc'), persona),
    scriptVoice(opened),
    row(CalendarCheck, 'member.benefitCheckinTitle', t('member.rightCheckinDesc'), checkin),
    voice(opened),
    models(opened),
  ]
}

export function usageRows(info: MemberInfo) {
  const limits = limitsInForce(info)
  const chars = { used: info.todayUsage?.dailyChatCharUsed ?? 0, limit: limits.dailyChatCharLimit ?? 0 }
  const images = { used: info.todayUsage?.dailyImageUsed ?? 0, limit: limits.dailyImageLimit ?? 0 }
  return [
    {
      icon: MessageCircle,
      label: t('member.chatChars'),
      ...chars,
      text: `${formatCount(chars.used)} / ${formatCount(chars.limit)}`,
    },
    {
      icon: Image,
      label: t('member.imageQuota'),
      ...images,
      text: `${images.used} / ${images.limit} ${t('member.imageUnit')}`,
    },
  ]
}
