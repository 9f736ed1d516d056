import { apiBaseUrl } from '@/config'
import { localeStore } from '@/store/locale'
import {
  call,
  customCall,
  listCall,
  mapResult,
  omitEmpty,
  segment,
  upload,
  uploadImage,
  type Flag,
  type Id,
  type LocalFile,
  type OnProgress,
  type PageQuery,
} from '../call'

/** One doll as the service lists it. */
export interface AgentRecord {
  agentId?: string | number
  id?: string | number
  agentName?: string | null
  /** Pictures, as object path or URL; the logo is the fallback for a missing portrait. */
  agentLogo?: string | null
  ttsVoiceName?: string | null
  agentAvatar?: string | null
  /** 1 shared, 2 and 3 private, 4 and 5 orphaned, 6 fostered, 7 fostering ended. */
  publishStatus?: string | number | null
  /** The doll that this one was adopted from. */
  oriId?: string | number | null
  /** How many others refer to this doll. */
  citedCnt?: string | number | null
  adoptCnt?: string | number | null
  adoptedCnt?: string | number | null
  carrierCnt?: string | number | null
  /** A message that the doll sent unprompted; unread while it is not blank. */
  proactiveMessage?: string | null
  lastChatContent?: string | null
  /** 3 = a picture. */
  lastChatDataType?: string | number | null
  /** 1 = written by the user. */
  lastChatType?: string | number | null
  lastChatAt?: string | number | null
  lastConnectedAt?: string | number | null
  introduction?: string | null
  unreadCount?: string | number | null
}

/** The names under which a record may carry a doll's picture. */
export type DollPictures = Partial<
  Record<'agentLogo' | 'agentAvatar' | 'avatar' | 'avatarUrl' | 'logo', string | null>
>

/** How many dolls the user may keep. */
export interface AgentQuota {
  limit: number
  used: number
  member: boolean
  /** The limit for members. */
  memberLimit: number
}

export interface ChatHistorySession {
  sessionId?: string
  /** In place of `sessionId`. */
  id?: string
  createdAt?: string | number
  chatCount?: number
}

/** One message in the service's history. */
export interface ChatHistoryRecord {
  id?: Id | null
  /** 1 = sent by the user. */
  chatType?: number
  /** A string, or an object (also as JSON) that contains it. */
  content?: unknown
  /** 3 = a picture. */
  chatDataType?: number
  imageData?: string
  imageUrl?: string
  image?: string
  audioId?: Id | null
  createdAt?: string | number
}

export interface ChatSearchHit extends ChatHistoryRecord {
  sessionId?: string
}

/** One partner's conversation that the service found in the file. */
export interface FoundConversation {
  title?: string
  /** Of the whole conversation; `messages` holds its beginning. */
  messageCount: number
  /** `chatType` 1 = written by the user. */
  messages?: { chatType: number; content: string }[]
}

/** What the chat needs of a doll; also available for somebody else's public doll. */
export interface ChatConfig {
  agentName?: string
  agentLogo?: string
  /** Other names for `agentLogo`. */
  avatar?: string
  avatarUrl?: string
  logo?: string
  /** 1 = the chat may spend tiles once the daily quota is used up. */
  tileConsumeEnabled?: number | string
  /** JSON. */
  chatBubbleStyle?: string
  chatBackgroundUrl?: string
  live2dEnabled?: Flag | null
  live2dModelUrl?: string | null
  /** A record, or the same as JSON. */
  live2dManifest?: unknown
  live2dActionMap?: unknown
  live2dAuditStatus?: unknown
  live2dStatus?: unknown
  live2dAssetStatus?: unknown
}

export interface WorldbookEntry {
  entryName: string
  /** Joined by commas. */
  entryKeywords: string
  entryContent: string
}

/** One eye display: a disc 240 units across. */
export interface EyeRecord {
  presetId: string
  /** The offset of the iris from the centre. */
  x: number
  y: number
  scale: number
  rotation: number
  scleraColor: string
  /** The object path of the owner's own picture, or of the drawn iris of a preset without texture. */
  positioningImageUrl: string
  /** The id of a GIF asset. */
  irisAssetId: string
  /** The eye has no iris. */
  cleared: boolean
}

export interface EyeEffectFields {
  gazeEnabled: boolean
  gazeMode: 'default' | 'leftRight'
  blinkEnabled: boolean
  blinkSpeed: 'slow' | 'medium' | 'lively'
  blinkLidColor: string
  /** JSON. */
  highlightConfig: string
}

/** The eye displays and their effects. */
export interface EyeFields extends EyeEffectFields {
  binocularEnabled: boolean
  verticalFlipEnabled: boolean
  leftEye: EyeRecord
  rightEye: EyeRecord
  /** The GIF asset that both eyes play; empty when they differ. */
  irisAssetId: string
}

/** A static iris: a texture, or without one a gradient from `c1` to `c3` with a pupil. */
export interface EyePreset {
  id: Id
  name?: string | null
  category?: string | null
  textureUrl?: string | null
  isPlusOnly?: Flag
  isMine?: Flag
  scleraDefaultColor?: string | null
  c1?: string | null
  c2?: string | null
  c3?: string | null
  pupilColor?: string | null
  pupilScale?: number | string | null
}

/** An animated iris. */
export interface EyeAnimAsset {
  id: Id
  name?: string | null
  /** The GIF, as object path or URL. */
  sourceUrl?: string | null
  /** Set for the user's own uploads. */
  userId?: Id | null
}

/** The body that saves a doll's configuration. */
export interface AgentConfigUpdate extends EyeFields {
  agentCode: string
  agentName: string
  systemPrompt: string
  summaryMemory: string
  /** Object paths: the avatar and the album. */
  agentLogo: string
  agentImages: string[]

  llmModelId: string
  memModelId: string
  asrModelId: string
  vadModelId: string
  ttsModelId: string
  /** 0 no memory, 1 text, 2 text and voice. */
  chatHistoryConf: number
  /** "-1" follows the voice of the origin doll. */
  ttsVoiceId: Id
  /** The keys of the three audition clips; empty for an unused slot. */
  audioIds: string[]
  enableWakeWord: boolean
  wakeWord: string

  langCode?: string
  /** The language's Chinese name. */
  language?: string
  advancedStatus: '0' | '1'
  filterBodyLanguage: boolean
  timeAwareness: boolean
  openings: string[]
  /** One JSON text for each example dialogue. */
  dialogueStyles: string[]
  worldbooks: WorldbookEntry[]

  live2dEnabled: boolean
  live2dAssetId: Id
  live2dModelUrl: string
  live2dManifest: Record<string, unknown>
  live2dActionMap: Record<string, unknown>
  live2dExpressionLabels: object
  live2dMotionLabels: object
}

/** The fields that the service sends in more forms than it takes. */
interface StoredForms extends Record<`${'llm' | 'mem' | 'asr' | 'vad' | 'tts'}ModelId`, Id> {
  agentImages: (string | null)[]
  chatHistoryConf: number | string
  /** A list, or one comma-separated text. */
  audioIds: (Id | null)[] | string
  advancedStatus: Flag
  openings: (string | null)[]
  worldbooks: Nullable<WorldbookEntry>[]
  /** Objects, or the same as JSON. */
  live2dManifest: unknown
  live2dActionMap: unknown
  highlightConfig: unknown
  /** An `EyeRecord`, possibly incomplete or with older names. */
  leftEye: unknown
  rightEye: unknown
  irisAssetId: Id
  /** An older form of the eyes: the object paths of their pictures. */
  leftEyeImageUrl: string
  rightEyeImageUrl: string
}

/** What only the service changes. */
export interface AgentStatus {
  /** See `AgentRecord`. */
  publishStatus: number | string
  /** The state of a request to become shared: "pending" or "rejected". */
  publishAuditStatus: string
  publishAuditReason: string
  oriId: Id
  /** False when the origin doll has been recalled. */
  oriVisible: boolean
  /** The origin doll. */
  simpleVO: { id: Id; agentName?: string; agentDescription?: string }
  /** Three names for the review state of the Live2D model. */
  live2dAuditStatus: unknown
  live2dStatus: unknown
  live2dAssetStatus: unknown
}

type Nullable<T> = { [Name in keyof T]?: T[Name] | null }
type WithFlags<T> = { [Name in keyof T]: T[Name] extends boolean ? Flag : T[Name] }

/** A doll's whole configuration as the service returns it. */
export type AgentConfigRecord = Nullable<
  WithFlags<Omit<AgentConfigUpdate, keyof StoredForms>> &
    StoredForms &
    AgentStatus & { /** An older form of `audioIds`. */ auditions: { key?: Id | null }[] }
>

/** A text that the service wrote from a short description, under either name. */
export interface GeneratedText {
  prompt?: string
  description?: string
}

export interface NewAgent {
  agentName: string
  /** The pairing code of a device to bind; empty for none. */
  deviceCode?: string
}

/** The saved object path, bare or under one of these names. */
type SavedBackground = string | { chatBackgroundUrl?: string; chatBackground?: string; url?: string } | null

interface BackgroundMusic {
  objectPath: string
  name?: string
  url: string
}

const slowUpload = { timeout: 300_000 }
const withProgress = (file: LocalFile, onProgress?: OnProgress) => ({ file, onProgress })

export const agent = {
  getAgentList: listCall<AgentRecord>()('GET /agent/list'),
  getAgentQuota: call<Partial<AgentQuota> | null>()('GET /agent/quota'),
  generateWelcomeWord: call<string | null>()(
    'GET /agent/{agentId}/welcome',
    (scene?: string, lang: string = localeStore.state.locale) => omitEmpty({ scene, lang }),
  ),
  createAgent: call<Id, NewAgent>()('POST /agent'),
  deleteAgent: call<void>()('DELETE /agent/{agentId}'),
  getAgentConfig: call<AgentConfigRecord | null>()('GET /agent/{agentId}'),
  getDeviceConfig: call<AgentConfigRecord | null>()('GET /agent/{agentId}'),
  getAgentChatConfig: call<ChatConfig | null>()('GET /agent/{agentId}/chat-config'),
  updateAgentConfig: call<void, Partial<AgentConfigUpdate>>()('PUT /agent/{agentId}'),
  getAgentTemplate: call()('GET /agent/template'), // for a later page
  describeRole: call<GeneratedText | null>({ isRepeatable: true })(
    'POST /agent/role/describe',
    (text: string) => ({ text }),
  ),
  optimizeWakeWord: call<string | null>({ isRepeatable: true })(
    'POST /agent/wakeword/optimize',
    (text: string) => ({ text }),
  ),
  readProactiveRecall: call<void>({ asksLogin: false })('POST /agent/{agentId}/proactive/read'),
  uploadImage: uploadImage('POST /agent/image'),

  updateChatBubbleStyle: call<void>()('PUT /agent/{agentId}/bubble-style', (style: string) => ({ style })),
  updateTileConsume: call<void>()('PUT /agent/{agentId}/tile-consume', (on: boolean) => ({
    enabled: on ? 1 : 0,
  })),
  updateChatBackground: call<SavedBackground>()(
    'PUT /agent/{agentId}/chat-background',
    (chatBackgroundUrl: string) => ({
      chatBackgroundUrl,
    }),
  ),
  uploadBackgroundMusic: upload<BackgroundMusic | null>(slowUpload)(
    'POST /agent/{agentId}/background-music',
    withProgress,
  ),
  getBackgroundMusicUrl: call<string>()(
    'GET /agent/{agentId}/background-music/url',
    (objectPath: string) => ({
      objectPath,
    }),
  ),

  getEyePresets: listCall<EyePreset>()('GET /agent/eye-presets', (category?: string) =>
    omitEmpty({ category }),
  ),
  getEyeAnimOptions: call<{ assets?: EyeAnimAsset[] | null } | null>()('GET /agent/eye-anim/options'),
  uploadMyEyePreset: uploadImage('POST /agent/eye-presets/mine/file'),
  uploadMyEyeAnim: upload<EyeAnimAsset | null>()(
    'POST /agent/eye-anim/mine/upload',
    (file: LocalFile, name?: string) => ({
      file,
      fields: { gazeFollow: true, ...omitEmpty({ name }) },
    }),
  ),
  createMyEyePreset: call<EyePreset | null, { textureUrl: string; name?: string }>()(
    'POST /agent/eye-presets/mine',
  ),
  renameMyEyePreset: call<void>()('PUT /agent/eye-presets/mine/{presetId}/name', (name: string) => ({
    name,
  })),
  renameMyEyeAnim: call<void>()('PUT /agent/eye-anim/mine/{assetId}/name', (name: string) => ({ name })),
  deleteMyEyePreset: call<void>()('DELETE /agent/eye-presets/mine/{presetId}'), // for a later page
  deleteMyEyeAnimAsset: call<void>()('DELETE /agent/eye-anim/mine/{assetId}'), // for a later page
  batchDeleteMyEyeAssets: call<{ deletedPresetIds?: Id[]; deletedAnimAssetIds?: Id[] } | null>()(
    'POST /agent/eye-assets/mine/batch-delete',
    (presetIds: Id[], animAssetIds: Id[]) => ({ presetIds, animAssetIds }),
  ),

  getAgentSessions: mapResult(
    listCall<ChatHistorySession, PageQuery>()('GET /agent/{agentId}/sessions'),
    ({ data }) => data,
  ),
  searchAgentChatHistory: mapResult(
    listCall<ChatSearchHit, PageQuery & { keyword: string }>()('GET /agent/{agentId}/chat-search'),
    ({ data }) => data,
  ),
  getAgentChatHistory: mapResult(
    listCall<ChatHistoryRecord>()('GET /agent/{agentId}/chat-history/{sessionId}'),
    ({ data }) => data,
  ),
  /** Returns a play token for `playUrl`. */
  getAudioId: call<string>({ isRead: true, asksLogin: true })('POST /agent/audio/{audioId}'),
  playUrl: customCall<never>()(
    'GET /agent/play/{token}',
    (token: string) => `${apiBaseUrl}/agent/play/${segment(token)}`,
  ),
  getAgentAudioList: listCall<{ name?: string; key?: Id }>()('GET /agent/agentAudio/{agentId}'),
  previewChatHistory: upload<FoundConversation[] | null>({ ...slowUpload, isRepeatable: true })(
    'POST /agent/{agentId}/chat-history/import/preview',
    withProgress,
  ),
  /** Imports the conversations with these titles, or all of the file. */
  importChatHistory: upload<void>(slowUpload)(
    'POST /agent/{agentId}/chat-history/import',
    (file: LocalFile, titles: string[] = [], onProgress?: OnProgress) => ({
      file,
      query: { titles },
      onProgress,
    }),
  ),
}
