import type { UserMessage } from '@/api/modules/message'
import { readStorage, writeStorage } from '@/platform/storage'
import { userStore } from '@/store/user'
import { readObject } from '@/utils/format/values'

/** What the message centre hands to the notice page. */
export type NoticeRecord = Pick<
  UserMessage,
  'type' | 'title' | 'content' | 'detailContent' | 'createDate' | 'noticeId' | 'targetType' | 'sourceType'
>

const key = 'noticeDetail'

export function storeNotice(message: NoticeRecord) {
  const { type, title, content, detailContent, createDate, noticeId, targetType = null, sourceType } = message
  const userId = userStore.storageId()
  writeStorage(key, {
    type,
    title,
    content,
    detailContent,
    createDate,
    noticeId,
    targetType,
    sourceType,
    userId,
  })
}

/** Empty for anybody but the user who opened it: the record may be a personal message. */
export function readStoredNotice(): NoticeRecord {
  const { userId, ...record } = readObject(readStorage(key))
  return userId === userStore.storageId() ? record : {}
}
