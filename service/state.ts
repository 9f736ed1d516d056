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

/** The user whom the sample data belongs to, and whom tests are signed in as. */
export const sampleUserId = 1001

/**
 * Declares a piece of state shared by all users, created on first use in each service:
 *
 *     export const noticesOf = slice(() => ({ notices: sampleNotices() }))
 *     noticesOf(call).notices          // in a handler
 *     noticesOf(service).notices = []  // in a test
 */
export function slice<Data extends object>(create: (state: State) => Data) {
  const byState = new WeakMap<State, Data>()
  return ({ state }: { state: State }): Data => {
    if (!byState.has(state)) byState.set(state, create(state))
    return byState.get(state)!
  }
}

/** Like `slice`, with separate data for each user: the caller in a handler, the sample user in a test. */
export function userSlice<Data extends object>(create: (user: User, state: State) => Data) {
  const byUserOf = slice(() => new Map<number, Data>())
  return ({ state, user }: { state: State; user: User }): Data => {
    const byUser = byUserOf({ state })
    if (!byUser.has(user.id)) byUser.set(user.id, create(user, state))
    return byUser.get(user.id)!
  }
}

/** The accounts and their tokens. All other state lives in slices. */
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
      id: sampleUserId,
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
