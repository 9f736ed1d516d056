/** Labels and colours of moods and milestones, the same on the growth page and in the calendar. */
const moods = new Map([
  ['joy', { label: '开心', color: '#DC8A33', soft: '#F8E8CE' }],
  ['calm', { label: '平静', color: '#5E9A66', soft: '#E3EEE1' }],
  ['trust', { label: '安心', color: '#6F93A8', soft: '#E3EBEF' }],
  ['longing', { label: '想念', color: '#9C86B0', soft: '#ECE6F2' }],
])

export const moodStyle = (mood = '') =>
  moods.get(mood) ?? { label: '平和', color: '#B4A893', soft: '#EFE9DA' }

/** `icon` is a name for `GrowthIcon`. */
const milestones = new Map([
  ['first_chat', { label: '初遇', icon: 'chat', color: '#A07E47', soft: '#F3E9D4' }],
  ['confession', { label: '心事', icon: 'heart', color: '#E0959F', soft: '#F4D6D2' }],
  ['conflict', { label: '小别扭', icon: 'warn', color: '#DD706B', soft: '#F7DBD7' }],
  ['life_event', { label: '大事件', icon: 'flag', color: '#6F93A8', soft: '#E3EBEF' }],
  ['birthday', { label: '生日', icon: 'gift', color: '#C06DA0', soft: '#F8E2F0' }],
  ['growth', { label: '成长', icon: 'sprout', color: '#5E9A66', soft: '#E3EEE1' }],
  ['memory', { label: '记忆', icon: 'spark', color: '#B98A38', soft: '#F3E9D4' }],
])

export const milestoneCategoryStyle = (category = '') =>
  milestones.get(category) ?? { label: '其他', icon: 'dots', color: '#B4A893', soft: '#FBF5EA' }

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
