import { apiBaseUrl } from '@/config'
import { localeStore } from '@/store/locale'
import {
  call,
  customCall,
  omitEmpty,
  segment,
  upload,
  uploadImage,
  type Id,
  type LocalFile,
  type OnProgress,
  type Page,
  type PageQuery,
} from '../call'

/** One doll as the service lists it. */
export interface AgentRecord {
  agentId?: string | number
  id?: string | number
  agentName?: string | null
  /** Pictures, as object path or address; the logo stands in for a missing portrait. */
  agentLogo?: string | null
  agentAvatar?: string | null
  /** 1 shared, 2 and 3 private, 4 and 5 left behind, 6 fostered, 7 fostering ended. */
  publishStatus?: string | number | null
  /** The doll that this one was adopted from. */
  oriId?: string | number | null
  /** How many others refer to this doll. */
  citedCnt?: string | number | null
  adoptCnt?: string | number | null
  adoptedCnt?: string | number | null
  carrierCnt?: string | number | null
  /** What the doll wrote on its own; it counts as unread while it is not blank. */
  proactiveMessage?: string | null
  lastChatContent?: string | null
  /** 3 = a picture. */
  lastChatDataType?: string | number | null
  /** 1 = written by the user. */
  lastChatType?: string | number | null
  lastChatAt?: string | number | null
}

/** How many dolls the user may keep. */
export interface AgentQuota {
  limit: number
  used: number
  member: boolean
  /** What a member may keep. */
  memberLimit: number
}

export interface ChatHistorySession {
  sessionId?: string
  createdAt?: string | number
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
  live2dEnabled?: boolean | number | string
  live2dModelUrl?: string | null
  /** A record, or the same as JSON. */
  live2dManifest?: unknown
  live2dAuditStatus?: unknown
  live2dStatus?: unknown
  live2dAssetStatus?: unknown
}

interface NewAgent {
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
  getAgentList: call<AgentRecord[] | null>()('GET /agent/list'),
  getAgentQuota: call<Partial<AgentQuota> | null>()('GET /agent/quota'),
  generateWelcomeWord: call<string | null>()(
    'GET /agent/{agentId}/welcome',
    (scene?: string, lang: string = localeStore.state.locale) => omitEmpty({ scene, lang }),
  ),
  createAgent: call<Id, NewAgent>()('POST /agent'),
  deleteAgent: call<void>()('DELETE /agent/{agentId}'),
  getAgentConfig: call()('GET /agent/{agentId}'),
  getDeviceConfig: call()('GET /agent/{agentId}'),
  getAgentChatConfig: call<ChatConfig | null>()('GET /agent/{agentId}/chat-config'),
  updateAgentConfig: call<void, { agentName?: string; systemPrompt?: string }>()('PUT /agent/{agentId}'),
  getAgentTemplate: call()('GET /agent/template'),
  describeRole: call()('POST /agent/role/describe', (text: string) => ({ text })),
  optimizeWakeWord: call()('POST /agent/wakeword/optimize', (text: string) => ({ text })),
  readProactiveRecall: call<void>()('POST /agent/{agentId}/proactive/read'),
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

  getEyePresets: call()('GET /agent/eye-presets', (category?: string) => omitEmpty({ category })),
  getEyeAnimOptions: call()('GET /agent/eye-anim/options'),
  uploadMyEyePreset: uploadImage('POST /agent/eye-presets/mine/file'),
  uploadMyEyeAnim: upload()('POST /agent/eye-anim/mine/upload', (file: LocalFile, name?: string) => ({
    file,
    fields: { gazeFollow: true, ...omitEmpty({ name }) },
  })),
  createMyEyePreset: call()('POST /agent/eye-presets/mine'),
  renameMyEyePreset: call()('PUT /agent/eye-presets/mine/{presetId}/name', (name: string) => ({ name })),
  renameMyEyeAnim: call()('PUT /agent/eye-anim/mine/{assetId}/name', (name: string) => ({ name })),
  deleteMyEyePreset: call()('DELETE /agent/eye-presets/mine/{presetId}'),
  deleteMyEyeAnimAsset: call()('DELETE /agent/eye-anim/mine/{assetId}'),
  batchDeleteMyEyeAssets: call()(
    'POST /agent/eye-assets/mine/batch-delete',
    (presetIds: Id[], animAssetIds: Id[]) => ({ presetIds, animAssetIds }),
  ),

  getAgentSessions: call<Page<ChatHistorySession> | ChatHistorySession[] | null, PageQuery>()(
    'GET /agent/{agentId}/sessions',
  ),
  searchAgentChatHistory: call()('GET /agent/{agentId}/chat-search'),
  getAgentChatHistory: call<ChatHistoryRecord[] | Page<ChatHistoryRecord> | null>()(
    'GET /agent/{agentId}/chat-history/{sessionId}',
  ),
  /** Returns a play token for `playUrl`. */
  getAudioId: call<string>()('POST /agent/audio/{audioId}'),
  playUrl: customCall<never>()(
    'GET /agent/play/{token}',
    (token: string) => `${apiBaseUrl}/agent/play/${segment(token)}`,
  ),
  getAgentAudioList: call<{ name: string; key: string }[]>()('GET /agent/agentAudio/{agentId}'),
  previewChatHistory: upload<FoundConversation[] | null>(slowUpload)(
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
