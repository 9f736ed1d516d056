import type { GroupMember } from '@/features/group-chat/session'
import type { Theme } from '@/utils/app/theme'

const palettes: Record<Theme, [bg: string, border: string, accent: string][]> = {
  day: [
    ['#fff1e4', '#f4d8bd', '#b47a46'],
    ['#eaf7ef', '#c9e8d4', '#4f9a6a'],
    ['#eaf3ff', '#cadcf5', '#5f82b8'],
    ['#f3efff', '#dbd1f4', '#806fb4'],
    ['#fff7df', '#eedfae', '#a8893b'],
    ['#fff0f3', '#efd0d7', '#b66f82'],
  ],
  night: [
    ['#31283a', '#6f4f70', '#e5a9c6'],
    ['#1f3933', '#3f6f61', '#82d0aa'],
    ['#202f49', '#49678f', '#8fb8ee'],
    ['#302b4a', '#64598b', '#b7a7eb'],
    ['#3a3422', '#756738', '#dfc36c'],
    ['#3d2831', '#7d5060', '#e4a2b5'],
  ],
}

const hash = (id: string) => id.split('').reduce((sum, unit) => (31 * sum + unit.charCodeAt(0)) % 997, 0)

/** A doll's colours as CSS variables: by its position among the members, or else by its id. */
export function dollColors(agentId: string, members: GroupMember[], theme: Theme) {
  const position = members.findIndex(member => member.agentId === agentId)
  const palette = palettes[theme]
  const [bg, border, accent] = palette[(position < 0 ? hash(agentId) : position) % palette.length]
  return { '--bubble-ai-bg': bg, '--bubble-ai-border': border, '--doll-accent': accent }
}
