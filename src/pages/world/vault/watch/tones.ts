const stateTones: Record<string, 'ok' | 'bad'> = { 抢到了: 'ok', 没抢到: 'bad' }
const priorityTones: Record<string, 'bad' | 'ok'> = { 很想要: 'bad', 路人: 'ok' }

export const stateTone = (state: string) => stateTones[state] ?? 'gold'
export const priorityTone = (priority: string) => priorityTones[priority] ?? 'plain'
