import { randomUUID } from 'node:crypto'
import { sampleAgents } from './agents'
import { puzzleTypes, type Puzzle } from './captcha'
import { sampleChats } from './chat/diary'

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
export class State {
  /** What every client may know, signed in or not. */
  readonly pubConfig: Record<string, unknown> = {
    name: 'Quenvale',
    year: '© 2026',
    allowUserRegister: true,
    enableMobileRegister: true,
    beianIcpNum: '沪ICP备00000000号',
    beianGaNum: '沪公网安备 31000000000000号',
  }
  /** The answer to the update check. */
  appUpdate: Record<string, unknown> = { hasUpdate: false }
  /** The kinds of puzzles that are set, and the open ones by their id. */
  puzzleTypes = puzzleTypes
  readonly puzzles = new Map<string, Puzzle>()
  /** The digits of the picture codes by the client's own id. */
  readonly pictureCodes = new Map<string, string>()
  readonly users: User[] = [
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
    {
      id: 1002, // her dolls live with others too
      username: 'achi',
      nickname: '阿迟',
      avatar: '',
      mobile: '',
      email: '',
      password: '',
      superAdmin: 0,
      createDate: '2025-10-02 09:00:00',
    },
  ]
  /** Accounts at other providers and the user they belong to; the ones that wait for a user, by bind token. */
  readonly outsideAccounts = new Map([
    ['qq', 1001],
    ['apple', 1001],
  ])
  readonly bindTokens = new Map<string, string>()
  agents = sampleAgents()
  /** The hardware that dolls speak through. */
  devices: Device[] = [
    { id: '6001', agentId: '2001', alias: '月见的小夜灯', macAddress: '24:6F:28:AA:10:01' },
    { id: '6002', agentId: '2001', alias: '书桌上的那只', macAddress: '24:6F:28:AA:10:02' },
  ]
  /** Everything said to dolls, the newest conversation first. */
  chats = sampleChats(this.agents)
  /** Pinned ids in pin order, by user and kind: "1001:home_agent". */
  readonly pins: Record<string, string[]> = { '1001:home_agent': ['2001'] }
  private readonly tokens = new Map<string, number>()

  signIn(user: User): string {
    const token = randomUUID()
    this.tokens.set(token, user.id)
    return token
  }

  userOfToken(token: string): User | undefined {
    return this.users.find(({ id }) => id === this.tokens.get(token))
  }
}
