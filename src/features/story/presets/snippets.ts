import { matchStoryLanguage, type StoryLanguage } from '../languages'
import sampleValues from './sample-values.json'

/** A sample block that the editor inserts. Its shown name is the text `story.cardUsage.snippets.<id>`. */
export interface CardSnippet {
  id: string
  name: string
  /** Needs a background picture. */
  needsAsset: boolean
  text: string
}

const cardSampleValues: Record<StoryLanguage, (typeof sampleValues)['en-US']> = sampleValues

function snippet(id: string, name: string, root: string, fields: Record<string, string>): CardSnippet {
  const lines = Object.entries(fields).map(([tag, value]) => `  <${tag}>${value}</${tag}>`)
  return { id, name, needsAsset: id === 'map', text: [`<${root}>`, ...lines, `</${root}>`].join('\n') }
}

/** An unknown language gets English. The order of the fields is that of the presets' placeholders. */
export function localizedCardSnippets(lang?: string): CardSnippet[] {
  const sample = cardSampleValues[matchStoryLanguage(lang) ?? 'en-US']
  return [
    snippet('environment', '环境信息', 'EnvironmentData', {
      Time: '13:37',
      Weather: sample.weather,
      Description: sample.environment,
    }),
    snippet('character', '人物状态', 'CharacterStatus', {
      Name: sample.name,
      State: sample.state,
      Description: sample.character,
    }),
    snippet('investigation', '调查信息', 'Investigation', {
      Phase: sample.phase,
      Clue: sample.clue,
      Progress: '64%',
    }),
    snippet('phone', '手机消息', 'Phone', { Sender: sample.sender, Time: '23:17', Message: sample.message }),
    snippet('log', '日志信件', 'Log', { Title: sample.logTitle, Content: sample.logContent }),
    snippet('affinity', '好感度', 'Affinity', { Name: sample.name, Trust: '64', Guard: '28' }),
    snippet('inventory', '随身物品', 'Inventory', {
      MainHand: sample.mainHand,
      OffHand: sample.offHand,
      Outfit: sample.outfit,
      Pocket: sample.pocket,
    }),
    snippet('clue', '线索卡', 'Clue', {
      Title: sample.clueTitle,
      Detail: sample.clueDetail,
      Confidence: '3',
    }),
    snippet('map', '地图', 'Map', { Loc: '62,38', Place: sample.place, Fog: 'on' }),
  ]
}
