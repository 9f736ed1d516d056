import { call, listCall, type Flag, type Id } from '../call'

export interface FosterShareRequest {
  agentId: Id
  includeIntro?: boolean
  includeChat?: boolean
  chatMessageIds?: Id[]
}

export interface FosterShareLink {
  url?: string
  shareCode?: string
  agentName?: string
}

/** One person who fosters a doll. */
export interface FosterEntry {
  fosterId: Id
  nickname?: string | null
  /** A URL. */
  avatar?: string | null
  /** 1 is male, 2 female. */
  gender?: number | null
  fosterDays?: number | string | null
  lastChatAt?: string | null
}

/** What a share code shows; only `valid` when the share is unknown or has expired. */
export interface FosterShareInfo {
  valid?: Flag
  agentName?: string | null
  /** URLs or object paths. */
  agentAvatar?: string | null
  photo?: string | null
  tags?: string[] | null
  intro?: string | null
  /** The role "ai" is the doll, any other the owner. */
  chats?: { role?: string; content?: string }[] | null
  expireAt?: string | null
}

export const foster = {
  createShare: call<FosterShareLink | null>()(
    'POST /app/foster/share',
    ({ agentId, includeIntro = true, includeChat = true, chatMessageIds = [] }: FosterShareRequest) => ({
      agentId,
      includeIntro,
      includeChat,
      chatMessageIds: chatMessageIds.filter(Boolean).map(String),
    }),
  ),
  list: listCall<FosterEntry>()('GET /app/foster/list/{agentId}'),
  cancel: call<void>()('POST /app/foster/cancel', (fosterId: Id) => ({ fosterId })),
  shareInfo: call<FosterShareInfo | null>({ noAuth: true })('GET /app/foster/share/info/{shareCode}'),
  bind: call<{ agentId?: Id } | null>()('POST /app/foster/bind', (shareCode: string) => ({ shareCode })),
  state: call<{ fostered?: Flag } | null>()('GET /app/foster/state/{agentId}'),
}
