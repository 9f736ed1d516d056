import { call, listCall, pageCall, type Flag, type Id, type PageQuery } from '../call'

/** The account fields serve only to judge the nickname: see `resolveDisplayNickname`. */
type Named = Partial<Record<'nickname' | 'username' | 'mobile' | 'phone' | 'account', string | null>>

/** The number of comments, under one of four names. */
export type CommentCounts = Partial<
  Record<'commentCount' | 'commentCnt' | 'commentTotal', number | string | null>
> & {
  stats?: { commentCount?: number | string | null } | null
}

export type WorldUserProfile = Named & {
  userId?: Id
  id?: Id
  /** Object paths. */
  avatar?: string | null
  backgroundUrl?: string | null
  createDate?: string | null
  isDeleted?: Flag
  fansCnt?: number
  followCnt?: number
  adoptCnt?: number
  fosterCnt?: number
  /** Whether the signed-in user follows or blocks this one. */
  isFollow?: Flag
  isBlocked?: Flag
}

/** A doll on its owner's page; the name fields are the owner's. */
export type PublicDollItem = Named &
  Partial<Record<'createdAt' | 'createDate' | 'createTime' | 'createdTime', string | number | null>> &
  Partial<Record<'adoptCnt' | 'adoptedCnt' | 'carrierCnt' | 'citedCnt', number | string | null>> & {
    agentId?: Id
    agentName?: string
    agentLogo?: string | null
    avatar?: string | null
    systemPrompt?: string | null
  }

/** A doll in the feed. */
export type WorldDollCard = PublicDollItem & CommentCounts & { userId?: Id | null }

interface WorldQuery extends PageQuery {
  tag?: string
  name?: string
  /** "1" keeps only the dolls of followed users. */
  enableFollow?: string
}

/** The public detail of a doll; the name fields and `avatar` are the owner's. Pictures are object paths. */
export type AgentInfo = Named & {
  agentId?: Id
  id?: Id
  agentName?: string | null
  name?: string | null
  agentLogo?: string | null
  agentImages?: (string | null)[] | null
  /** The introduction, under either name. */
  systemPrompt?: string | null
  intro?: string | null
  /** A list, or one text separated by commas. */
  tags?: string[] | string | null
  userId?: Id | { id?: Id; userId?: Id } | null
  avatar?: string | null
  /** The viewer has adopted this doll; `myAgentId` is the copy. */
  enableSubscribe?: boolean
  myAgentId?: Id | null
  /** Only false hides the comments. */
  commentVisible?: boolean
  commentCount?: number | string | null
  createdAt?: string | number | null
  createTime?: string | number | null
}

/** The other user of a relation. For an adoption or a fostering, also the original doll and the copy's id. */
export type RelationListItem = Named & {
  userId?: Id
  avatar?: string | null
  oriAgentId?: Id | null
  oriAgentName?: string | null
  oriAgentLogo?: string | null
  oriAgentDeleted?: Flag
  companionDays?: number | string | null
  agentId?: Id
  copyAgentId?: Id
}

/** A `flag` of "1" starts the relation, "0" ends it. */
interface RelationChange {
  targetUserId: Id
  flag: '0' | '1'
}

const relationList = pageCall<RelationListItem>()

export const varIvazu = {
  getwordList: pageCall<WorldDollCard, WorldQuery>()('GET /agent/word'),
  getTag: listCall<string>({ noAuth: true })('GET /agent/word/tag/top10'),
  /** "1" asks to become shared; "0" recalls the doll or withdraws that request. */
  publishStatus: call<void, { publishStatus: '0' | '1'; tags: string[] }>()(
    'PUT /agent/publishStatus/{agentId}',
  ),
  agentInfo: call<AgentInfo | null>()('GET /agent/word/agentInfo/{agentId}'),
  createVud: call<Id | null, { agentName?: string }>()('POST /agent/word/copy/{agentId}'),
  getUserWordList: pageCall<PublicDollItem>()('GET /agent/word/userAgent/{userId}'),
  userInfo: call<WorldUserProfile | null>()('GET /agent/word/userInfo/{userId}'),
  userFollow: call<void, RelationChange>()('POST /agent/word/follow'),
  followingList: relationList('GET /agent/word/followList/{userId}'),
  fansList: relationList('GET /agent/word/fansList/{userId}'),
  adoptUserList: relationList('GET /agent/word/adoptUsers/{userId}'),
  fosterUserList: relationList('GET /agent/word/fosterUsers/{userId}'),
  userBlock: call<void, RelationChange>()('POST /agent/word/block'),
  Evalike: call()('POST /agent/word/like'), // for a later page
  EvadisLike: call()('POST /agent/word/disLike'), // for a later page
  collect: call()('POST /agent/word/collect'), // for a later page
  agentScore: call()('POST /agent/word/agent/score'), // for a later page
  agentReport: call<void, { agentId: Id; flag: 1; message: string }>()('POST /agent/word/agent/report'),
  userReport: call<void, { id: Id; flag: 1; message: string }>()('POST /agent/word/user/report'),
}
