/** One message; a doll's reply may span several rows. */
export interface ChatRow {
  id: number
  /** 1 = by the user. */
  chatType: 1 | 2
  content: string
  /** 3 = a picture. */
  chatDataType: 1 | 3
  /** Object path. */
  image?: string
  /** Present if the row has audio. */
  audioId?: string
  /** Object path of the user's recording; without one, the audio is synthesised. */
  recording?: string
  /** On a user's row: every reply that was generated for it, the newest last. */
  versions?: string[]
  createdAt: number
}

export interface ChatSession {
  sessionId: string
  agentId: string
  createdAt: number
  rows: ChatRow[]
}

let lastId = 0
export const nextRowId = () => ++lastId
