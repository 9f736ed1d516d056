import {
  call,
  listCall,
  mapResult,
  pageCall,
  upload,
  uploadImage,
  type Id,
  type LocalFile,
  type PageQuery,
} from '../call'
import type { Envelope } from '../errors'
import { draftingCalls } from './story-drafting'
import { readerCalls } from './story-reader'
import type { PanelAsset, StoryDocument, StoryDraft, StoryEngine, StoryLintIssue } from './story-script'
import type { CommentCounts } from './varIvazu'

export type * from './story-script'

export interface StoryListEntry extends CommentCounts {
  id: Id
  /** Missing means the default engine. */
  engine?: string | null
  title?: string | null
  subtitle?: string | null
  /** "draft", "pending", "published" or "rejected"; anything else counts as a draft. */
  status?: string | null
  version?: number | null
  /** Why the review refused it. */
  auditReason?: string | null
  /** The cover's object path, under one of three names. */
  coverUrl?: string | null
  cover?: string | null
  content?: { cover?: string | null } | null
  /** The last edit, under one of three names: epoch seconds, epoch ms or a date. */
  updateDate?: string | number | null
  updatedAt?: string | number | null
  updateTime?: string | number | null
  playCount?: number | string | null
  authorName?: string | null
  /** An object path, under either name. */
  authorAvatar?: string | null
  authorAvatarUrl?: string | null
}

interface StoryFeedQuery extends PageQuery {
  scope: string
  authorUserId?: string
}

type Calls = Record<string, (...args: never[]) => Promise<Envelope>>
type Payloads<T extends Calls> = {
  [K in keyof T]: ((...args: Parameters<T[K]>) => Promise<Awaited<ReturnType<T[K]>>['data']>) &
    Pick<T[K], keyof T[K]>
}

/** The same calls, each returning the payload without its envelope. */
const payloads = <T extends Calls>(calls: T) =>
  Object.fromEntries(
    Object.entries(calls).map(([name, run]) => [name, mapResult(run, ({ data }) => data)]),
  ) as unknown as Payloads<T>

/** Unlike all others, these calls return the payload itself. */
export const story = {
  uploadCover: uploadImage('POST /app/story/upload-cover', (storyId?: Id) => ({ usage: 'cover', storyId })),
  uploadAsset: upload<string>()('POST /app/story/upload-cover', (file: LocalFile, storyId?: Id) => ({
    file,
    fields: { usage: 'asset', storyId },
  })),

  ...payloads({
    assets: listCall<PanelAsset>()('GET /app/story/{storyId}/assets'),
    engines: listCall<StoryEngine>()('GET /app/story/engines'),
    ...draftingCalls,
    mine: pageCall<StoryListEntry>()('GET /app/story/mine'),
    detail: call<StoryDocument | null>()('GET /app/story/{storyId}'),
    save: call<Id | null, StoryDraft>()('POST /app/story/save'),
    lint: listCall<StoryLintIssue, StoryDraft>({ asksLogin: true })('POST /app/story/lint'),
    publish: call<void>()('POST /app/story/{storyId}/publish'),
    unpublish: call<void>()('POST /app/story/{storyId}/unpublish'),
    remove: call<void>()('DELETE /app/story/{storyId}'),
    feed: pageCall<StoryListEntry, StoryFeedQuery>()('GET /app/story/reader/feed'),
    ...readerCalls,
  }),
}
