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
} from '../call'

const slowUpload = { timeout: 300_000 }
const withProgress = (file: LocalFile, onProgress?: OnProgress) => ({ file, onProgress })

export const agent = {
  getAgentList: call()('GET /agent/list'),
  getAgentQuota: call()('GET /agent/quota'),
  generateWelcomeWord: call()(
    'GET /agent/{agentId}/welcome',
    (scene?: string, lang: string = localeStore.state.locale) => omitEmpty({ scene, lang }),
  ),
  createAgent: call()('POST /agent'),
  deleteAgent: call()('DELETE /agent/{agentId}'),
  getAgentConfig: call()('GET /agent/{agentId}'),
  getDeviceConfig: call()('GET /agent/{agentId}'),
  getAgentChatConfig: call()('GET /agent/{agentId}/chat-config'),
  updateAgentConfig: call()('PUT /agent/{agentId}'),
  getAgentTemplate: call()('GET /agent/template'),
  describeRole: call()('POST /agent/role/describe', (text: string) => ({ text })),
  optimizeWakeWord: call()('POST /agent/wakeword/optimize', (text: string) => ({ text })),
  readProactiveRecall: call()('POST /agent/{agentId}/proactive/read'),
  uploadImage: uploadImage('POST /agent/image'),

  updateChatBubbleStyle: call()('PUT /agent/{agentId}/bubble-style', (style: string) => ({ style })),
  updateTileConsume: call()('PUT /agent/{agentId}/tile-consume', (on: boolean) => ({ enabled: on ? 1 : 0 })),
  updateChatBackground: call()('PUT /agent/{agentId}/chat-background', (chatBackgroundUrl: string) => ({
    chatBackgroundUrl,
  })),
  uploadBackgroundMusic: upload(slowUpload)('POST /agent/{agentId}/background-music', withProgress),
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

  getAgentSessions: call()('GET /agent/{agentId}/sessions'),
  searchAgentChatHistory: call()('GET /agent/{agentId}/chat-search'),
  getAgentChatHistory: call()('GET /agent/{agentId}/chat-history/{sessionId}'),
  /** Gives a play token for `playUrl`. */
  getAudioId: call<string>()('POST /agent/audio/{audioId}'),
  playUrl: customCall<never>()(
    'GET /agent/play/{token}',
    (token: string) => `${apiBaseUrl}/agent/play/${segment(token)}`,
  ),
  getAgentAudioList: call<{ name: string; key: string }[]>()('GET /agent/agentAudio/{agentId}'),
  previewChatHistory: upload(slowUpload)('POST /agent/{agentId}/chat-history/import/preview', withProgress),
  /** Imports the conversations with these titles, or all of the file. */
  importChatHistory: upload(slowUpload)(
    'POST /agent/{agentId}/chat-history/import',
    (file: LocalFile, titles: string[] = [], onProgress?: OnProgress) => ({
      file,
      query: { titles },
      onProgress,
    }),
  ),
}
