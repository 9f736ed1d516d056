import type { FosterShareInfo } from '../../src/api/modules/foster'
import { findAgent, type Agent } from '../agents'
import type { Call } from '../service'
import { slice } from '../state'

export interface Fostering {
  fosterId: string
  /** The owner's doll. */
  agentId: string
  /** The fosterer and their copy of the doll, which the sample fostering lacks. */
  userId: number
  copyId?: string
  since: number
}

interface Share extends Pick<FosterShareInfo, 'chats'> {
  agentId: string
  includeIntro: boolean
  expiresAt: number
}

export const fosteringOf = slice(() => ({
  /** By share code. */
  shares: new Map<string, Share>([
    ['moon', { agentId: '3003', includeIntro: true, expiresAt: Date.now() + 7 * 86_400_000 }],
  ]),
  fosterings: [
    { fosterId: '7001', agentId: '2001', userId: 1003, since: Date.now() - 12 * 86_400_000 },
  ] as Fostering[],
}))

export const isFosterCopy = ({ publishStatus }: Agent) => publishStatus === 6 || publishStatus === 7

/** A fostering also ends when the fosterer deletes their copy. */
export const activeFosterings = (scope: Pick<Call, 'state'>) =>
  fosteringOf(scope).fosterings.filter(({ copyId }) => !copyId || findAgent(scope, copyId))

/** Fostered copies follow the settings of the owner's doll. */
export function updateFosterCopies(scope: Pick<Call, 'state'>, doll: Agent) {
  const { agentName, agentLogo, agentAvatar, introduction, systemPrompt, config } = doll
  for (const { agentId, copyId } of activeFosterings(scope)) {
    const copy = agentId === doll.agentId && findAgent(scope, copyId)
    if (copy) Object.assign(copy, { agentName, agentLogo, agentAvatar, introduction, systemPrompt, config })
  }
}
