import type { UserMessage } from '@/api/modules/message'
import { readStorage, writeStorage } from '@/platform/storage'
import { readObject } from '@/utils/format/values'

/** What the message centre hands to the notice page. */
export type NoticeRecord = Pick<
  UserMessage,
  'title' | 'content' | 'detailContent' | 'createDate' | 'noticeId' | 'targetType'
>

const key = 'noticeDetail'

export function storeNotice({
  title,
  content,
  detailContent,
  createDate,
  noticeId,
  targetType = null,
}: NoticeRecord) {
  writeStorage(key, { title, content, detailContent, createDate, noticeId, targetType })
}

export const readStoredNotice = (): NoticeRecord => readObject(readStorage(key))
