export interface ChatShareMessage {
  /** Any doll is an "assistant". */
  role: 'me' | 'assistant'
  type: string
  text: string
  /** What the user's message answered to. */
  quote?: string
  /** Empty unless it is a picture. */
  imageUrl: string
  /** In a group: the doll that speaks. */
  name?: string
  avatar?: string
}

/** What a chat hands to a page that makes something to share of it. */
export type ChatSharePayload = { messages: ChatShareMessage[] } & (
  | { kind?: undefined; agentId: string; agentName: string; agentAvatar: string; trial: boolean }
  | {
      kind: 'group'
      roomId: string
      roomName: string
      /** With the user. */
      memberCount: number
      memberAvatars: { name: string; avatar: string }[]
    }
)

let pending: ChatSharePayload | null = null

/** Keeps the messages for the page that opens next; newer ones take their place. */
export function stashSharePayload(payload: ChatSharePayload) {
  pending = payload
}

/** Gives them away: each payload is taken once, and a restart of the app forgets it. */
export function takeSharePayload(): ChatSharePayload | null {
  const payload = pending
  pending = null
  return payload
}
