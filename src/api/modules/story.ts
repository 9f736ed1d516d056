import { call, mapResult, omitEmpty, segment, uploadImage, type Id, type Page, type PageQuery } from '../call'
import { apiRequest, withQuery, type Envelope } from '../http'
import { draftingCalls } from './story-drafting'
import type { PanelAsset, StoryDocument, StoryDraft, StoryEngine, StoryLintIssue } from './story-script'
import type { CommentCounts } from './varIvazu'

export type * from './story-script'

/** The reader's preferences, one record per user. */
export interface StoryServicePref {
  /** 1 to 5 */
  fontScale: number
  lineMode: 'compact' | 'cozy' | 'loose'
  /** 1 to 5 */
  typeSpeed: number
  /** 0 to 100 */
  backgroundDepth: number
  textFullscreen?: boolean
  /** Percent, 50 to 200. */
  readSpeed: number
  /** Empty for the doll's own voice. */
  ttsVoiceId: string
  tileConsumeEnabled: boolean
}

export type StoryPrefPatch = Partial<
  Omit<StoryServicePref, 'textFullscreen' | 'tileConsumeEnabled'> & { tileConsumeEnabled: 0 | 1 }
>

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

/** The rows stand under either name. */
export interface StoryListPage {
  list?: StoryListEntry[] | null
  records?: StoryListEntry[] | null
  total?: number
}

interface StoryFeedQuery extends PageQuery {
  scope: string
  authorUserId?: string
}

/** One of the user's plays of a story. */
export interface StoryPlaySummary {
  playId: Id
  storyId?: Id
  title?: string | null
  authorName?: string | null
  coverUrl?: string | null
  updateDate?: string | number | null
  /** Stories of the engines "cocreate" and "otome" have no chapters. */
  engine?: string
  /** "finished" when it has been read to the end. */
  status?: string
  chapterNo?: number
  chapterCount?: number
  percent?: number
  lastMessage?: string | null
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
  uploadAsset: uploadImage('POST /app/story/upload-cover', (storyId?: Id) => ({ usage: 'asset', storyId })),

  ...payloads({
    assets: call<PanelAsset[] | null>()('GET /app/story/{storyId}/assets'),
    engines: call<StoryEngine[] | null>()('GET /app/story/engines'),
    ...draftingCalls,
    mine: call<StoryListPage | null, PageQuery>()('GET /app/story/mine'),
    detail: call<StoryDocument | null>()('GET /app/story/{storyId}'),
    save: call<Id | null, StoryDraft>()('POST /app/story/save'),
    lint: call<StoryLintIssue[] | null, StoryDraft>()('POST /app/story/lint'),
    publish: call<void>()('POST /app/story/{storyId}/publish'),
    unpublish: call<void>()('POST /app/story/{storyId}/unpublish'),
    remove: call<void>()('DELETE /app/story/{storyId}'),
    feed: call<StoryListPage | null, StoryFeedQuery>()('GET /app/story/reader/feed'),
    library: call()('GET /app/story/reader/library'),
    myPlays: call<Partial<Page<StoryPlaySummary>> | null, PageQuery>()('GET /app/story/reader/plays'),
    deletePlay: call<void>()('DELETE /app/story/reader/play/{playId}'),
    readerDetail: call()(
      'GET /app/story/reader/detail/{storyId}',
      (reader: { agentId?: Id; trial?: 1 } = {}) => omitEmpty(reader),
    ),
    /** Castings name the doll of each character. */
    start: (storyId: Id, agentId: Id, castings: Record<string, Id> = {}) =>
      apiRequest('POST', withQuery('/app/story/reader/start', { storyId, agentId }), castings),
    trialStart: call()('POST /app/story/reader/trial/{storyId}'),
    castCheck: call()('GET /app/story/reader/cast/check'),
    advance: call()('POST /app/story/reader/advance'),
    fastForward: call()('POST /app/story/reader/fast-forward/{playId}'),
    inspire: call()('GET /app/story/reader/inspire/{playId}'),
    inspirePre: call()('GET /app/story/reader/inspire/pre/{storyId}'),
    playState: call()('GET /app/story/reader/state/{playId}'),
    regexToggle: call()('POST /app/story/reader/regex/toggle'),
    settle: call()('POST /app/story/reader/settle/{playId}'),
    settlementView: call()('GET /app/story/reader/settle/view/{playId}', (chapterIndex?: number) => ({
      chapterIndex,
    })),
    settleCommit: call()('POST /app/story/reader/settle/commit'),
    drawer: call()('GET /app/story/reader/drawer/{playId}'),
    switchModel: call()('POST /app/story/reader/model'),
    savePref: call<StoryServicePref | null, StoryPrefPatch>()('POST /app/story/reader/pref'),
    saveReaderBackground: call()('POST /app/story/reader/background'),
    storyHistory: call()('GET /app/story/reader/history', (storyId: Id) => ({ storyId })),
    endChapter: call()('POST /app/story/reader/end-chapter/{playId}'),
    finishPlay: call()('POST /app/story/reader/finish/{playId}'),
    regenerateMessage: call()('POST /app/story/reader/message/{messageId}/regenerate'),
    deleteMessage: call()('POST /app/story/reader/message/{messageId}/delete'),
    editMessage: call()('POST /app/story/reader/message/edit'),
    speakMessage: (messageId: Id, perCharacter?: boolean) =>
      apiRequest(
        'POST',
        withQuery(`/app/story/reader/message/${segment(messageId)}/speak`, omitEmpty({ perCharacter })),
      ),
    messageVersions: call()('GET /app/story/reader/message/{messageId}/versions'),
    pickMessageVersion: call()('POST /app/story/reader/message/{versionId}/pick'),
  }),
}
