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

export interface StoryScript {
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
  regexEntries: object[]
  panelTheme: Record<string, string>
}

export interface StoryEngine {
  code: string
  name?: string
  summary?: string
  hasChapters?: boolean
  readerPlaysRole?: boolean
}
