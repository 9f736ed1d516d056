import {
  call,
  customCall,
  listCall,
  omitEmpty,
  pageCall,
  segment,
  writing,
  type Flag,
  type Id,
  type PageQuery,
} from '../call'
import { apiRequest, withQuery } from '../http'
import type { PanelAsset } from './story-script'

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
  tileConsumeEnabled: Flag
}

export type StoryPrefPatch = Partial<
  Omit<StoryServicePref, 'textFullscreen' | 'tileConsumeEnabled'> & { tileConsumeEnabled: 0 | 1 }
>

type DollName = string | { agentName?: string | null; name?: string | null } | null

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
  /** The cast dolls, under one of four names. */
  agentNames?: DollName[] | null
  dollNames?: DollName[] | null
  agentName?: string | null
  dollName?: string | null
}

export interface RecommendedStory {
  id: Id
  title?: string | null
  subtitle?: string | null
  coverUrl?: string | null
  authorName?: string | null
  playCount?: number | null
}

interface StorySetting {
  opening?: string
  openingMarkup?: string
  role?: string
}

/** The service repeats a story's facts in several records, some of them under two names. */
export interface StoryFacts extends StorySetting {
  title?: string | null
  subtitle?: string | null
  authorName?: string | null
  authorUserId?: Id
  authorId?: Id
  authorAvatar?: string | null
  avatar?: string | null
  coverUrl?: string | null
  cover?: string | null
  lang?: string
  chapterCount?: number
  setting?: StorySetting | null
  regexPanels?: unknown[] | null
  regexEntries?: unknown[] | null
  panelTheme?: unknown
  panelAssets?: PanelAsset[] | null
  assets?: PanelAsset[] | null
}

export interface StoryRole {
  id: string
  name?: string
  brief?: string
  setting?: string
  /** "reader" is the role that the user plays. */
  cast?: 'model' | 'reader'
  /** False when the author has locked it. */
  castable?: boolean
}

type ScriptFacts = StoryFacts & { chapters?: unknown[] }

export interface StoryReaderDetail extends StoryFacts {
  authorAvatarUrl?: string | null
  content?: ScriptFacts | null
  script?: ScriptFacts | null
  characters?: StoryRole[] | null
  castableCharacters?: StoryRole[] | null
  commentCount?: number
  playCount?: number
  intervalLabel?: string
  /** The user's unfinished play of this story. */
  activePlayId?: Id | null
  /** The story asks to read the doll calendar or the vault. */
  perms?: { wacal?: boolean; vault?: boolean } | null
  trial?: boolean
}

export interface StoryMessage {
  id?: Id | null
  /** Anything but "user" is narration. */
  role?: string
  content?: string | null
  editable?: boolean
  versionCount?: number
  /** Counted from 1. */
  versionIndex?: number
}

export type PlayStatus = 'playing' | 'chapter_end' | 'finished'

/** The whole play; every call that changes a play returns it. */
export interface StoryPlayState extends StoryFacts {
  playId?: Id
  storyId?: Id
  story?: (StoryFacts & { id?: Id }) | null
  status?: PlayStatus
  started?: boolean
  hasStarted?: boolean
  trial?: boolean
  /** Has no chapters; a `chapterCount` of 0 means the same. */
  freeform?: boolean
  chapterTitle?: string
  /** Of the current chapter. */
  percent?: number
  messages?: StoryMessage[] | null
  fork?: { active?: boolean; options?: { text: string; hint?: string }[] | null } | null
  /** `agentId` marks one of the user's dolls. */
  speakers?: { name?: string; agentId?: Id | null; voiceId?: string | null }[] | null
  scene?: { time?: string; place?: string; note?: string } | null
  storySetting?: StorySetting | null
  storyTitle?: string
  storySubtitle?: string
  storyCover?: string
  background?: string
  agentAvatar?: string
  agentLogo?: string
  /** Ids of the card rules that do not apply to this play. */
  regexOff?: string[] | null
  /** Ids of the panels that the reader has hidden. */
  panelRegexOff?: string[] | null
  userName?: string
  characterName?: string
  /** The reader's own backdrop; empty for the author's. */
  readerBackground?: string | null
}

/** The doll's id for each character's id. */
export type Castings = Record<string, Id>

export interface CastCheck {
  /** Absent counts as "ok". */
  level?: 'ok' | 'warn' | 'block'
  reason?: string
  /** 0 to 100 */
  score?: number | null
  hint?: string
}

export interface Inspiration {
  tag?: string
  action?: string
  line?: string
}

interface ReaderOption {
  name?: string
  remark?: string
  plusOnly?: boolean
  /** Not available to this user. */
  locked?: boolean
}

export interface StoryModelOption extends ReaderOption {
  id: Id
  selected?: boolean
  consumeMultiplier?: number
}

export interface StoryVoiceOption extends ReaderOption {
  /** Empty for the doll's own voice. */
  id?: string | null
  demoUrl?: string
}

export interface StoryDrawerInfo {
  storyTitle?: string | null
  coverUrl?: string | null
  status?: PlayStatus
  freeform?: boolean
  chapterCount?: number
  percent?: number
  quotaPercent?: number | null
  tileBalance?: number | null
  member?: boolean
  playedCount?: number
  currentModelId?: Id
  models?: StoryModelOption[] | null
  voices?: StoryVoiceOption[] | null
  pref?: Partial<StoryServicePref> | null
}

export interface StoryHistoryEntry {
  playId: Id
  title?: string | null
  outcome?: 'playing' | 'finished' | 'dream'
  readDate?: string
  modelName?: string
  chapterNo?: number
  chapterCount?: number
  summary?: string
  memoryCount?: number
  hasSettlement?: boolean
}

export interface SettlementItem {
  text: string
  /** Where in the story the line comes from. */
  source: string
  checked: boolean
}

export interface StorySettlement {
  /** Counted from 1. */
  chapterNo?: number
  chapterCount?: number
  title?: string
  coverUrl?: string | null
  /** A scene of a play without chapters is settled. */
  scene?: boolean
  hasCast?: boolean
  /** Already committed. */
  readonly?: boolean
  writeBackDefault?: boolean
  items?: Partial<SettlementItem>[] | null
}

export interface SettlementCommit {
  playId: number
  /** Counted from 0. */
  chapterIndex: number
  choice: 'kept' | 'dream' | 'replay'
  items: SettlementItem[]
  writeBackToAgent: boolean
}

interface Speech {
  /** Each `audio` is a data URL or a playable URL. */
  clips?: { audio?: string }[] | null
  audio?: string
}

const play = <Sent extends object = object>(options?: typeof writing) =>
  call<StoryPlayState | null, Sent>(options)

/** The reader's part of `api.story`. */
export const readerCalls = {
  library: call<{ recommended?: RecommendedStory[] | null } | null, { agentId?: Id }>()(
    'GET /app/story/reader/library',
  ),
  myPlays: pageCall<StoryPlaySummary, PageQuery & { agentId?: Id }>()('GET /app/story/reader/plays'),
  deletePlay: call<void>()('DELETE /app/story/reader/play/{playId}'),
  readerDetail: call<StoryReaderDetail | null>()(
    'GET /app/story/reader/detail/{storyId}',
    (reader: { agentId?: Id; trial?: 1 } = {}) => omitEmpty(reader),
  ),
  castCheck: call<CastCheck | null, { storyId: Id; characterId: string; agentId: Id }>()(
    'GET /app/story/reader/cast/check',
  ),
  start: customCall<StoryPlayState | null, Castings>()(
    'POST /app/story/reader/start',
    (storyId: Id, agentId?: Id, castings: Castings = {}) =>
      apiRequest<StoryPlayState | null>(
        'POST',
        withQuery('/app/story/reader/start', { storyId, agentId }),
        castings,
      ),
  ),
  trialStart: play()('POST /app/story/reader/trial/{storyId}'),
  playState: play()('GET /app/story/reader/state/{playId}'),

  advance: play<{ playId: number; userInput: string }>(writing)('POST /app/story/reader/advance'),
  fastForward: play(writing)('POST /app/story/reader/fast-forward/{playId}'),
  inspire: listCall<Inspiration>({ ...writing, asksLogin: true })('GET /app/story/reader/inspire/{playId}'),
  inspirePre: listCall<Inspiration>({ ...writing, asksLogin: true })(
    'GET /app/story/reader/inspire/pre/{storyId}',
  ),
  regenerateMessage: play(writing)('POST /app/story/reader/message/{messageId}/regenerate'),
  deleteMessage: play()('POST /app/story/reader/message/{messageId}/delete'),
  editMessage: play<{ messageId: Id; content: string }>(writing)('POST /app/story/reader/message/edit'),
  messageVersions: listCall<{ id: Id; current?: boolean }>({ asksLogin: true })(
    'GET /app/story/reader/message/{messageId}/versions',
  ),
  pickMessageVersion: play()('POST /app/story/reader/message/{versionId}/pick'),
  speakMessage: customCall<Speech | null>()(
    'POST /app/story/reader/message/{messageId}/speak',
    async (messageId: Id, perCharacter?: boolean) =>
      apiRequest<Speech | null>(
        'POST',
        withQuery(`/app/story/reader/message/${segment(messageId)}/speak`, omitEmpty({ perCharacter })),
      ),
  ),

  drawer: call<StoryDrawerInfo | null>({ asksLogin: true })('GET /app/story/reader/drawer/{playId}'),
  switchModel: play<{ playId: number; modelId: Id }>()('POST /app/story/reader/model'),
  savePref: call<StoryServicePref | null, StoryPrefPatch>()('POST /app/story/reader/pref'),
  /** An empty path restores the author's backdrop. */
  saveReaderBackground: call<string | null, { storyId: Id; objectPath: string }>()(
    'POST /app/story/reader/background',
  ),
  /** Returns the ids of the hidden panels. */
  regexToggle: call<string[] | null, { playId: Id; regexId: string; enabled: boolean }>()(
    'POST /app/story/reader/regex/toggle',
  ),
  storyHistory: listCall<StoryHistoryEntry>()('GET /app/story/reader/history', (storyId: Id) => ({
    storyId,
  })),
  endChapter: play()('POST /app/story/reader/end-chapter/{playId}'),
  finishPlay: play()('POST /app/story/reader/finish/{playId}'),

  settle: call<StorySettlement | null>({ ...writing, isRepeatable: true })(
    'POST /app/story/reader/settle/{playId}',
  ),
  settlementView: call<StorySettlement | null>()(
    'GET /app/story/reader/settle/view/{playId}',
    (chapterIndex?: Id) => ({ chapterIndex }),
  ),
  settleCommit: call<{ lastChapter?: boolean } | null, SettlementCommit>()(
    'POST /app/story/reader/settle/commit',
  ),
}
