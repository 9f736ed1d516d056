import { api } from '@/api'
import { readStoredNotice, type NoticeRecord } from '@/features/messages/notice-record'
import { t } from '@/texts'
import { readObject } from '@/utils/format/values'

type NoticeBodyBlock = { type: 'text'; text: string } | { type: 'image'; url: string; caption: string }

export type Announcement = NonNullable<ReturnType<typeof readAnnouncement>>

const trimmed = (value: unknown) => (typeof value === 'string' ? value.trim() : '')
const objectsIn = (list: unknown) =>
  Array.isArray(list) ? list.filter(entry => typeof entry === 'object').map(readObject) : []
const textBlock = (text: string): NoticeBodyBlock[] => (text ? [{ type: 'text', text }] : [])

function normalizeNoticeBodyBlocks(layout: Record<string, unknown>): NoticeBodyBlock[] {
  if (Array.isArray(layout.bodyBlocks))
    return objectsIn(layout.bodyBlocks).flatMap(({ type, text, url, caption }) => {
      if (type === 'text') return textBlock(trimmed(text))
      return type === 'image' && trimmed(url) ? { type, url: trimmed(url), caption: trimmed(caption) } : []
    })
  const lines = objectsIn(layout.sections).flatMap(section => [
    trimmed(section.title),
    ...objectsIn(section.items).map(item =>
      [item.title, item.description].map(trimmed).filter(Boolean).join('：'),
    ),
  ])
  return textBlock(trimmed(layout.body) || [trimmed(layout.intro), ...lines].filter(Boolean).join('\n'))
}

/** Any other message may quote a stranger, whose words must not pose as the operator's. */
export const isFromOperator = ({ type, sourceType, noticeId }: NoticeRecord) =>
  type === 2 || sourceType === 'notice' || noticeId != null

/** The notice's layout with its defaults; undefined when its body is text or markup. */
export function readAnnouncement(record: NoticeRecord) {
  const { title, detailContent } = record
  const layout = readObject(typeof detailContent === 'string' ? detailContent.trim() : detailContent)
  if (layout.layout !== 'announcement-detail' || !isFromOperator(record)) return
  return {
    badge: trimmed(layout.badge) || t('message.noticeTag'),
    heroTitle: trimmed(layout.heroTitle) || title || '',
    senderName: trimmed(layout.senderName) || t('message.systemSender'),
    bodyBlocks: normalizeNoticeBodyBlocks(layout),
    jumpUrl: trimmed(layout.jumpUrl),
    linkLabel: trimmed(layout.linkName) || t('message.openLink'),
    footer: trimmed(layout.footer) || trimmed(layout.signature),
  }
}

export const isHtml = (record: NoticeRecord) =>
  isFromOperator(record) && /<[a-z][^]*>/i.test(trimmed(record.detailContent))

export const paragraphsOf = (body: string) =>
  body
    .split(/[\r\n]+/)
    .map(trimmed)
    .filter(Boolean)

/** The notice that a link names, else the one that the message centre handed over. Empty when there is none. */
export async function findNotice(id?: string): Promise<NoticeRecord> {
  const isWanted = ({ noticeId }: NoticeRecord) => String(noticeId ?? '') === id
  const stored = readStoredNotice()
  if (!id || isWanted(stored)) return stored
  // No call fetches a single notice.
  const limit = 100
  for (let page = 1; ; page++) {
    const { data } = await api.message.getList({ page, limit })
    const found = data?.list?.find(isWanted)
    if (found || !data?.list?.length || page * limit >= (data.total ?? 0)) return found ?? {}
  }
}
