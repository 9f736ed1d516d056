import { call, type Id } from '../call'

export const varIvazu = {
  getwordList: call()('GET /agent/word'),
  getTag: call<string[]>({ noAuth: true })('GET /agent/word/tag/top10'),
  /** "1" asks to become shared; "0" recalls the doll or withdraws that request. */
  publishStatus: call<void, { publishStatus: '0' | '1'; tags: string[] }>()(
    'PUT /agent/publishStatus/{agentId}',
  ),
  agentInfo: call()('GET /agent/word/agentInfo/{agentId}'),
  createVud: call<Id | null, { agentName?: string }>()('POST /agent/word/copy/{agentId}'),
  getUserWordList: call()('GET /agent/word/userAgent/{userId}'),
  userInfo: call()('GET /agent/word/userInfo/{userId}'),
  userFollow: call()('POST /agent/word/follow'),
  followingList: call()('GET /agent/word/followList/{userId}'),
  fansList: call()('GET /agent/word/fansList/{userId}'),
  adoptUserList: call()('GET /agent/word/adoptUsers/{userId}'),
  fosterUserList: call()('GET /agent/word/fosterUsers/{userId}'),
  userBlock: call()('POST /agent/word/block'),
  Evalike: call()('POST /agent/word/like'),
  EvadisLike: call()('POST /agent/word/disLike'),
  collect: call()('POST /agent/word/collect'),
  agentScore: call()('POST /agent/word/agent/score'),
  agentReport: call()('POST /agent/word/agent/report'),
  userReport: call()('POST /agent/word/user/report'),
}
