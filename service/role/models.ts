import type { ModelRecord, VoiceRecord } from '../../src/api/modules/model'
import type { Line, Stored } from '../language'

type Model = Omit<ModelRecord, 'id' | 'modelName'> & { id: string; modelName: Line }

export const modelsByType: Record<string, Model[]> = {
  LLM: [
    { id: 'llm-daily', modelName: { zh: '晴窗 · 日常陪伴', en: 'Sunny Window · everyday talk' }, sort: 1 },
    {
      id: 'llm-light',
      modelName: { zh: '微风 · 轻快省量', en: 'Breeze · light and quick' },
      consumeMultiplier: 0.5,
      sort: 2,
    },
    {
      id: 'llm-story',
      modelName: { zh: '长夜 · 细腻叙事', en: 'Long Night · rich stories' },
      consumeMultiplier: 1.5,
      sort: 3,
    },
    {
      id: 'llm-deep',
      modelName: { zh: '星河 · 深度扮演', en: 'Galaxy · deep role play' },
      consumeMultiplier: 2,
      isPlusOnly: 1,
      sort: 4,
    },
  ],
  Memory: [
    { id: 'mem-none', modelName: { zh: '无记忆', en: 'No memory' }, modelCode: 'nomem', sort: 1 },
    { id: 'mem-local', modelName: { zh: '短期记忆', en: 'Short-term memory' }, sort: 2 },
    { id: 'mem-long', modelName: { zh: '长期记忆', en: 'Long-term memory' }, isPlusOnly: 1, sort: 3 },
  ],
  TTS: [
    { id: 'tts-porcelain', modelName: { zh: '白瓷音色集', en: 'Porcelain voices' }, sort: 1 },
    { id: 'tts-faraway', modelName: { zh: '远方音色集', en: 'Faraway voices' }, sort: 2 },
    { id: 'tts-velvet', modelName: { zh: '丝绒音色集', en: 'Velvet voices' }, isPlusOnly: 1, sort: 3 },
  ],
  ASR: [{ id: 'asr-standard', modelName: { zh: '标准语音识别', en: 'Standard recognition' } }],
  VAD: [{ id: 'vad-standard', modelName: { zh: '标准语音检测', en: 'Standard detection' } }],
}

/** `pitch` is the demo's mean frequency in Hz. */
type Voice = Stored<VoiceRecord, 'name' | 'languages'> & { id: string; pitch: number }

const chinese = { zh: '中文', en: 'Chinese' }

export const voicesByModel: Record<string, Voice[]> = {
  'tts-porcelain': [
    {
      id: 'voice-moon',
      name: { zh: '月下 · 温柔少女', en: 'Moonlight · gentle girl' },
      languages: chinese,
      pitch: 226,
    },
    {
      id: 'voice-candy',
      name: { zh: '糖霜 · 元气童声', en: 'Icing · lively child' },
      languages: chinese,
      pitch: 290,
    },
    {
      id: 'voice-ink',
      name: { zh: '松墨 · 沉静青年', en: 'Pine Ink · calm young man' },
      languages: chinese,
      pitch: 118,
    },
    {
      id: 'voice-lamp',
      name: { zh: '灯影 · 慵懒少年', en: 'Lamplight · drowsy boy' },
      languages: { zh: '中文 粤语', en: 'Chinese, Cantonese' },
      pitch: 170,
    },
    {
      id: 'voice-rose',
      name: { zh: '蔷薇 · 清冷御姐', en: 'Wild Rose · cool lady' },
      languages: chinese,
      isPlusOnly: 1,
      pitch: 196,
    },
  ],
  'tts-faraway': [
    { id: 'voice-ivy', name: 'Ivy', languages: 'English', pitch: 215 },
    { id: 'voice-koharu', name: 'こはる', languages: '日本語', pitch: 255 },
    { id: 'voice-mira', name: 'Мира', languages: ['Русский', 'English'], pitch: 200 },
  ],
  'tts-velvet': [
    {
      id: 'voice-velvet',
      name: { zh: '丝绒 · 耳语', en: 'Velvet · whisper' },
      languages: chinese,
      isPlusOnly: 1,
      pitch: 182,
    },
  ],
}
