import { call, segment, upload } from '../call'

export const agent = {
  getAgentList: call()('GET /agent/list'),
  getAgentQuota: call()('GET /agent/quota'),
  generateWelcomeWord: call()('GET /agent/{agentId}/welcome', (scene?: any, lang?: any) => ({ scene, lang })),
  createAgent: call()('POST /agent'),
  deleteAgent: call()('DELETE /agent/{agentId}'),
  getAgentConfig: call()('GET /agent/{agentId}'),
  getAgentChatConfig: call()('GET /agent/{agentId}/chat-config'),
  getDeviceConfig: call()('GET /agent/{agentId}'),
  updateAgentConfig: call()('PUT /agent/{agentId}'),
  updateChatBubbleStyle: call()('PUT /agent/{agentId}/bubble-style', (style: any) => ({ style })),
  updateTileConsume: call()('PUT /agent/{agentId}/tile-consume', (enabled: any) => ({ enabled })),
  getEyePresets: call()('GET /agent/eye-presets', (category?: any) => ({ category })),
  createMyEyePreset: call()('POST /agent/eye-presets/mine'),
  renameMyEyePreset: call()('PUT /agent/eye-presets/mine/{presetId}/name', (name: any) => ({ name })),
  renameMyEyeAnim: call()('PUT /agent/eye-anim/mine/{assetId}/name', (name: any) => ({ name })),
  batchDeleteMyEyeAssets: call()(
    'POST /agent/eye-assets/mine/batch-delete',
    (presetIds: any, animAssetIds: any) => ({ presetIds, animAssetIds }),
  ),
  getEyeAnimOptions: call()('GET /agent/eye-anim/options'),
  updateChatBackground: call()('PUT /agent/{agentId}/chat-background', (chatBackgroundUrl: any) => ({
    chatBackgroundUrl,
  })),
  getBackgroundMusicUrl: call()('GET /agent/{agentId}/background-music/url', (objectPath?: any) => ({
    objectPath,
  })),
  getAgentSessions: call()('GET /agent/{agentId}/sessions'),
  searchAgentChatHistory: call()('GET /agent/{agentId}/chat-search'),
  getAgentChatHistory: call()('GET /agent/{agentId}/chat-history/{sessionId}'),
  getAudioId: call()('POST /agent/audio/{audioId}'),
  getAgentAudioList: call()('GET /agent/agentAudio/{agentId}'),
  describeRole: call()('POST /agent/role/describe', (text: any) => ({ text })),
  readProactiveRecall: call()('POST /agent/{agentId}/proactive/read'),
  optimizeWakeWord: call()('POST /agent/wakeword/optimize', (text: any) => ({ text })),
  previewChatHistory: (agentId: string | number, file: Blob) =>
    upload(`/agent/${segment(agentId)}/chat-history/import/preview`, file),
  importChatHistory: (agentId: string | number, file: Blob) =>
    upload(`/agent/${segment(agentId)}/chat-history/import`, file),
}
