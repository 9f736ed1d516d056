import { randomUUID } from 'node:crypto'
import { samplePeople } from './world/people'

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
  /** Answered the age question with "under 18". */
  declaredMinor?: boolean
  backgroundUrl?: string
  murmurBackgroundUrl?: string
  sex?: number
  birthday?: string
  hobbies?: string
  bio?: string
  levelAlias?: string
  /** A cancelled account stays for the records that refer to it, but cannot sign in. */
  cancelled?: boolean
}

/** The user whom the sample data belongs to, and whom tests are signed in as. */
export const sampleUserId = 1001
/** A second account, for what takes two: following, inviting, fostering. It owns the originals of adopted dolls. */
export const sampleFriendId = 1002
/** A child without a guardian, whose time for today is nearly used up. */
export const sampleMinorId = 1000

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

/** A handler's call, or the service in a test. */
export interface UserScope {
  state: State
  user: User
  /** The language of the request; a test may leave it out for Chinese. */
  locale?: string
}

/** Like `slice`, with separate data for each user: the caller in a handler, the sample user in a test. */
export function userSlice<Data extends object>(create: (user: User, state: State, locale?: string) => Data) {
  const byUserOf = slice(() => new Map<number, Data>())
  return ({ state, user, locale }: UserScope): Data => {
    const byUser = byUserOf({ state })
    if (!byUser.has(user.id)) byUser.set(user.id, create(user, state, locale))
    return byUser.get(user.id)!
  }
}

/** The accounts and their tokens. All other state lives in slices. */
export class State {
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
      id: sampleFriendId,
      username: 'achi',
      nickname: '阿迟',
      avatar: '',
      mobile: '',
      email: 'friend@quenvale.test',
      password: 'quenvale',
      superAdmin: 0,
      createDate: '2025-10-02 09:00:00',
    },
    {
      id: sampleMinorId,
      username: 'xiaoman',
      nickname: '小满',
      avatar: '',
      mobile: '',
      email: 'minor@quenvale.test',
      password: 'quenvale',
      superAdmin: 0,
      createDate: '2025-12-20 16:00:00',
    },
    ...samplePeople(),
  ]
  readonly tokens = new Map<string, number>()
  /** The language of the app by token. Requests name it, sockets do not. */
  readonly locales = new Map<string, string>()

  signIn(user: User): string {
    const token = randomUUID()
    this.tokens.set(token, user.id)
    return token
  }

  userOfToken(token: string): User | undefined {
    return this.users.find(({ id, cancelled }) => id === this.tokens.get(token) && !cancelled)
  }
}
