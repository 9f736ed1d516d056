export interface ChatShareMessage {
  /** Any doll is an "assistant". */
  role: 'me' | 'assistant'
  type: string
  text: string
  /** The quoted text. */
  quote?: string
  /** Empty unless it is a picture. */
  imageUrl: string
  /** The speaking doll, in a group chat. */
  name?: string
  avatar?: string
}

/** What a chat passes to the share page. */
export type ChatSharePayload = { messages: ChatShareMessage[] } & (
  | { kind?: undefined; agentId: string; agentName: string; agentAvatar: string; trial: boolean }
  | {
      kind: 'group'
      roomId: string
      roomName: string
      /** Including the user. */
      memberCount: number
      memberAvatars: { name: string; avatar: string }[]
    }
)

let pending: ChatSharePayload | null = null

/** Stores the messages for the share page, replacing earlier ones. */
export function stashSharePayload(payload: ChatSharePayload) {
  pending = payload
}

/** Returns the payload once; it does not survive a reload. */
export function takeSharePayload(): ChatSharePayload | null {
  const payload = pending
  pending = null
  return payload
}
