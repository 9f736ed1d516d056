import { call, type Id } from '../call'

interface FosterShare {
  agentId: Id
  includeIntro?: boolean
  includeChat?: boolean
  chatMessageIds?: Id[]
}

export interface FosterRecord {
  fosterId: Id
  nickname: string
  status: number
  createDate: string
}

export const foster = {
  createShare: call()(
    'POST /app/foster/share',
    ({ agentId, includeIntro = true, includeChat = true, chatMessageIds = [] }: FosterShare) => ({
      agentId,
      includeIntro,
      includeChat,
      chatMessageIds: chatMessageIds.filter(Boolean).map(String),
    }),
  ),
  list: call<FosterRecord[] | null>()('GET /app/foster/list/{agentId}'),
  cancel: call()('POST /app/foster/cancel', (fosterId: Id) => ({ fosterId })),
  shareInfo: call({ noAuth: true })('GET /app/foster/share/info/{shareCode}'),
  bind: call()('POST /app/foster/bind', (shareCode: string) => ({ shareCode })),
  state: call<{ fostered: boolean }>()('GET /app/foster/state/{agentId}'),
}
