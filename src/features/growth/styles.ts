import { t } from '@/texts'

/** Colours of moods and milestones, the same on the growth page and in the calendar. */
const moods: Record<string, [text: string, color: string, soft: string]> = {
  joy: ['shareSheet.moodJoy', '#DC8A33', '#F8E8CE'],
  calm: ['shareSheet.moodCalm', '#5E9A66', '#E3EEE1'],
  trust: ['shareSheet.moodTrust', '#6F93A8', '#E3EBEF'],
  longing: ['shareSheet.moodLonging', '#9C86B0', '#ECE6F2'],
}

export function moodStyle(mood: string) {
  const [text, color, soft] = moods[mood] ?? ['shareSheet.moodNeutral', '#B4A893', '#EFE9DA']
  return { label: t(text), color, soft }
}

const milestones: Record<string, [icon: string, color: string, soft: string]> = {
  first_chat: ['chat', '#A07E47', '#F3E9D4'],
  confession: ['heart', '#E0959F', '#F4D6D2'],
  conflict: ['warn', '#DD706B', '#F7DBD7'],
  life_event: ['flag', '#6F93A8', '#E3EBEF'],
  birthday: ['gift', '#C06DA0', '#F8E2F0'],
  growth: ['sprout', '#5E9A66', '#E3EEE1'],
  memory: ['spark', '#B98A38', '#F3E9D4'],
  other: ['dots', '#B4A893', '#FBF5EA'],
}

export function milestoneCategoryStyle(category: string) {
  const known = category in milestones ? category : 'other'
  const [icon, color, soft] = milestones[known]
  return { label: t(`growth.milestoneKinds.${known}`), icon, color, soft }
}

const heartColors: Record<string, string> = {
  joy: '#F7CB7B',
  calm: '#8ED9AE',
  trust: '#8FBBE8',
  longing: '#CBA8EC',
}

/** The colours of a lit heart and its glow, by relationship type. */
export function moodDotStyle(line: string) {
  const dot = heartColors[line] ?? '#F2A8C6'
  return { dot, glow: dot + (line === 'joy' ? '8C' : '80') }
}
