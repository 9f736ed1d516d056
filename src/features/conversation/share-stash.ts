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

/** What a chat passes to the share page of its doll or room. */
export type ChatSharePayload = { id: string; messages: ChatShareMessage[] } & (
  | { kind: 'doll'; agentName: string; agentAvatar: string }
  | {
      kind: 'group'
      roomName: string
      /** Including the user. */
      memberCount: number
      memberAvatars: { name: string; avatar: string }[]
    }
)

let pending: ChatSharePayload | undefined

/** Stores the messages for the share page, replacing earlier ones. */
export function stashSharePayload(payload: ChatSharePayload) {
  pending = payload
}

/**
 * Returns the payload once, and only to the page of its own doll or room: the page that it was meant for may never have
 * opened. It does not survive a reload.
 */
export function takeSharePayload<Kind extends ChatSharePayload['kind']>(kind: Kind, id = '') {
  const payload = pending
  pending = undefined
  const isMeant = payload?.kind === kind && payload.id === id
  return isMeant ? (payload as Extract<ChatSharePayload, { kind: Kind }>) : undefined
}
