import { randomUUID } from 'node:crypto'
import { originalsOf, sampleAgents, type Agent } from './agents'
import { puzzleTypes, type Puzzle, type PuzzleType } from './captcha'
import { sampleChats } from './chat/diary'
import type { ChatSession } from './chat/history'

export interface User {
  id: number
  username: string
  nickname: string
  avatar: string
  mobile: string
  email: string
  password: string
  superAdmin: number
  createDate: string
  ageConfirmed?: boolean
}

export interface Device {
  id: string
  agentId: string
  alias: string
  macAddress: string
}

/** Everything that the stand-in remembers. A namespace with more to keep adds its own part here. */
export interface State {
  /** What every client may know, signed in or not. */
  pubConfig: Record<string, unknown>
  /** The answer to the update check. */
  appUpdate: Record<string, unknown>
  /** The kinds of puzzles that are set, and the open ones by their id. */
  puzzleTypes: PuzzleType[]
  puzzles: Map<string, Puzzle>
  /** The digits of the picture codes by the client's own id. */
  pictureCodes: Map<string, string>
  /** Accounts at other providers and the user they belong to; the ones that wait for a user, by bind token. */
  outsideAccounts: Map<string, number>
  bindTokens: Map<string, string>
  users: User[]
  agents: Agent[]
  /** The hardware that dolls speak through. */
  devices: Device[]
  /** Everything said to dolls, the newest conversation first. */
  chats: ChatSession[]
  /** Pinned ids in pin order, by user and kind: "1001:home_agent". */
  pins: Record<string, string[]>
  tokens: Map<string, number>
  userOfToken(token: string): User | undefined
  signIn(user: User): string
}

export function createState(): State {
  const users: User[] = [
    {
      id: 1001,
      username: 'lizi',
      nickname: '栗子',
      avatar: '',
      mobile: '+8613800138000',
      email: 'demo@quenvale.test',
      password: 'quenvale',
      superAdmin: 0,
      createDate: '2025-11-09 10:00:00',
    },
  ]
  const tokens = new Map<string, number>()
  const agents = sampleAgents()
  return {
    pubConfig: {
      name: 'Quenvale',
      year: '© 2026',
      allowUserRegister: true,
      enableMobileRegister: true,
      beianIcpNum: '沪ICP备00000000号',
      beianGaNum: '沪公网安备 31000000000000号',
    },
    appUpdate: { hasUpdate: false },
    puzzleTypes,
    puzzles: new Map(),
    pictureCodes: new Map(),
    outsideAccounts: new Map([
      ['qq', 1001],
      ['apple', 1001],
    ]),
    bindTokens: new Map(),
    users,
    agents: [...agents, ...originalsOf(agents)],
    devices: [
      { id: '6001', agentId: '2001', alias: '月见的小夜灯', macAddress: '24:6F:28:AA:10:01' },
      { id: '6002', agentId: '2001', alias: '书桌上的那只', macAddress: '24:6F:28:AA:10:02' },
    ],
    chats: sampleChats(agents),
    pins: { '1001:home_agent': ['2001'] },
    tokens,
    userOfToken: token => users.find(user => user.id === tokens.get(token)),
    signIn(user) {
      const token = randomUUID()
      tokens.set(token, user.id)
      return token
    },
  }
}
