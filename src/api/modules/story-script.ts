export interface StoryForkOption {
  text: string
  hint: string
}

export interface StoryBeat {
  what: string
  /** The signal that ends the beat. */
  until: string
  fork: boolean
  options: StoryForkOption[]
}

export interface StoryChapter {
  title: string
  /** The time since the chapter before; empty for the first. */
  interval: '' | 'continuous' | 'daily' | 'realtime'
  closing: string
  /** What the chapter leaves in the play's memory. */
  sediment: string
  avoid: string[]
  beats: StoryBeat[]
}

export interface StoryCharacter {
  id: string
  name: string
  brief: string
  setting: string
  cast: 'model' | 'reader'
  /** A reader's doll may take this role. */
  castable: boolean
  primary: boolean
}

/** `Entry` is a regex entry, which only the card engine (`features/story/markup`) looks into. */
export interface StoryScript<Entry = object> {
  title: string
  subtitle: string
  lang: string
  cover: string
  tone: string[]
  opening: string
  openingMarkup: string
  era: string
  chapters: StoryChapter[]
  characters: StoryCharacter[]
  relations: string
  bans: string[]
  perms: { wacal: boolean; vault: boolean }
  regexEntries: Entry[]
  panelTheme: Record<string, string>
}

export interface StoryEngine {
  code: string
  name?: string
  summary?: string
  hasChapters?: boolean
  readerPlaysRole?: boolean
}

/** A stored story. Its content may come from an older version of the app: normalise it before use. */
export interface StoryDocument {
  content?: Partial<StoryScript> | null
  engine?: string | null
  status?: string | null
}

export interface StoryDraft {
  /** Absent before the first save. */
  id?: number
  content: StoryScript
  engine: string
}

export interface StoryLintIssue {
  /** "error" or "warn". */
  level: string
  message: string
  path?: string | null
}

/** A text that moderation refused; the data of a failure with code 55005 is a list of them. */
export interface RiskSegment {
  /** A field of the content as it was sent, such as `chapter[0].beat[2].what`. */
  path: string
  label: string
  text: string
  /** Empty when the text was refused as a whole. */
  words: string[]
}

/** An uploaded story picture. */
export interface PanelAsset {
  /** The name by which panels and themes use it. */
  ref: string
  url?: string
  objectPath?: string
  /** "approved" once reviewed. */
  auditStatus?: string
  /** False when withdrawn. */
  available?: boolean
}
