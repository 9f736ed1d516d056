import type { AgentConfigRecord, AgentConfigUpdate } from '@/api/modules/agent'

/** What stands in the fields for new entries without having been added. */
interface TypedTexts {
  opening?: string
  dialogues?: { input: string; editing?: number }[]
}

/** The stored record, or an edited one that a reload of the app has interrupted. */
export type LoadedRecord = AgentConfigRecord & { typed?: TypedTexts }

/** A module that edits some fields of the doll's configuration. The page loads and saves all of them together. */
export interface Section {
  /** Replaces the module's state with the stored one. Runs again after a reload. */
  load(record: LoadedRecord): void
  /** The module's part of the save request. Has no side effects: it is also compared to detect unsaved edits. */
  fields(): Partial<AgentConfigUpdate>
  /** What goes with unsaved `fields` over a reload of the app, but is never sent. */
  unsent?(): Partial<AgentConfigRecord>
  /** Is never sent, and counts as unsaved until the user adds or clears it. */
  typed?(): TypedTexts
  /** Uploads what `fields` will refer to, after the checks. A failure stops the save. */
  prepareSave?(): void | Promise<void>
  onSaved?(): void
}
