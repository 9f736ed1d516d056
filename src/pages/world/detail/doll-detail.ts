import { api } from '@/api'
import type { AgentInfo } from '@/api/modules/varIvazu'
import { resolveDisplayNickname } from '@/features/account/nickname'
import type { BrowseContextEntry } from '@/features/world/browse-context'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { shorten } from '@/utils/format/text'
import { isOn } from '@/utils/format/values'

export type DollDetail = ReturnType<typeof prepareDetail>

/** What the page shows of a doll. Pictures are object paths. */
export function prepareDetail(agentId: string, info: AgentInfo) {
  const photos = (Array.isArray(info.agentImages) ? info.agentImages : []).filter(path => path) as string[]
  const owner =
    info.userId && typeof info.userId === 'object' ? (info.userId.id ?? info.userId.userId) : info.userId
  return {
    agentId,
    name: info.agentName || info.name || '',
    intro: info.systemPrompt || info.intro || '',
    logo: info.agentLogo ?? '',
    /** The background: the photos if there are several, else the main picture. */
    pictures: photos.length < 2 && info.agentLogo ? [info.agentLogo] : photos,
    ownerId: String(owner ?? ''),
    ownerName: resolveDisplayNickname(info, t('subscription.unnamedMother')),
    ownerAvatar: info.avatar ?? '',
    isOwn: userStore.isSelf(owner),
    isAdopted: isOn(info.enableSubscribe),
    /** The viewer's adopted copy. */
    copyId: info.myAgentId,
    commentVisible: isOn(info.commentVisible ?? true),
    commentCount: Number(info.commentCount) || 0,
  }
}

/** The user's own doll is read from its configuration, which also works while it is private but names no owner. */
export async function requestDetail({ agentId, userId }: BrowseContextEntry): Promise<DollDetail> {
  if (!userStore.isSelf(userId))
    return prepareDetail(agentId, (await api.varIvazu.agentInfo(agentId)).data ?? {})
  const { nickname, username, mobile, phone, avatar } = userStore.state.userInfo
  const { data } = await api.agent.getDeviceConfig(agentId)
  return prepareDetail(agentId, { nickname, username, mobile, phone, avatar, ...data, userId })
}

/** The introduction as one short line. Some stored texts contain undecoded `\uXXXX` escapes. */
export function shareSummary(intro: string): string {
  const text = (intro || t('world.noIntro'))
    .replace(/\\u([\da-fA-F]{4})/g, (_, code: string) => String.fromCharCode(parseInt(code, 16)))
    .replace(/\s+/g, ' ')
    .trim()
  return shorten(text, 46)
}
