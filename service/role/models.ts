import type { ModelRecord, VoiceRecord } from '../../src/api/modules/model'

export const modelsByType: Record<string, ModelRecord[]> = {
  LLM: [
    { id: 'llm-daily', modelName: '晴窗 · 日常陪伴', sort: 1 },
    { id: 'llm-light', modelName: '微风 · 轻快省量', consumeMultiplier: 0.5, sort: 2 },
    { id: 'llm-story', modelName: '长夜 · 细腻叙事', consumeMultiplier: 1.5, sort: 3 },
    { id: 'llm-deep', modelName: '星河 · 深度扮演', consumeMultiplier: 2, isPlusOnly: 1, sort: 4 },
  ],
  Memory: [
    { id: 'mem-none', modelName: '无记忆', modelCode: 'nomem', sort: 1 },
    { id: 'mem-local', modelName: '短期记忆', sort: 2 },
    { id: 'mem-long', modelName: '长期记忆', isPlusOnly: 1, sort: 3 },
  ],
  TTS: [
    { id: 'tts-porcelain', modelName: '白瓷音色集', sort: 1 },
    { id: 'tts-faraway', modelName: '远方音色集', sort: 2 },
    { id: 'tts-velvet', modelName: '丝绒音色集', isPlusOnly: 1, sort: 3 },
  ],
  ASR: [{ id: 'asr-standard', modelName: '标准语音识别' }],
  VAD: [{ id: 'vad-standard', modelName: '标准语音检测' }],
}

/** `pitch` is the demo's mean frequency in Hz. */
export const voicesByModel: Record<string, (VoiceRecord & { pitch: number })[]> = {
  'tts-porcelain': [
    { id: 'voice-moon', name: '月下 · 温柔少女', languages: '中文', pitch: 226 },
    { id: 'voice-candy', name: '糖霜 · 元气童声', languages: '中文', pitch: 290 },
    { id: 'voice-ink', name: '松墨 · 沉静青年', languages: '中文', pitch: 118 },
    { id: 'voice-lamp', name: '灯影 · 慵懒少年', languages: ['中文', '粤语'], pitch: 170 },
    { id: 'voice-rose', name: '蔷薇 · 清冷御姐', languages: '中文', isPlusOnly: 1, pitch: 196 },
  ],
  'tts-faraway': [
    { id: 'voice-ivy', name: 'Ivy', languages: 'English', pitch: 215 },
    { id: 'voice-koharu', name: 'こはる', languages: '日本語', pitch: 255 },
    { id: 'voice-mira', name: 'Мира', languages: ['Русский', 'English'], pitch: 200 },
  ],
  'tts-velvet': [{ id: 'voice-velvet', name: '丝绒 · 耳语', languages: '中文', isPlusOnly: 1, pitch: 182 }],
}
