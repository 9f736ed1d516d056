import { call, omitEmpty, writing, type Id } from '../call'
import type { StoryScript } from './story-script'

/** A prompt for an outside AI tool. */
export interface WishPrompt {
  /** "{{wish}}" stands where the author's wish goes. */
  copyPrompt?: string
  /** Used when the author has written no wish. */
  wishHint?: string
}

/** A member benefit that is counted per day. */
export interface DailyQuota {
  /** 0 when this user may not use it. */
  dailyLimit: number
  remaining: number
  memberDailyLimit?: number
}

export interface ImportPrompt extends WishPrompt {
  engine?: string
}

export interface ImportRequest {
  engine: string
  markdown: string
  /** Cuts the truncatable fields to the user's limits. */
  truncate: boolean
}

/** A field that is longer than the user's limit. */
export interface StoryOverflow {
  label: string
  actual: number
  limit: number
  /** False for a total over several fields. */
  truncatable?: boolean
}

export interface StoryImportResult {
  /** Missing when the text held no story. */
  content?: StoryScript | null
  overflow?: StoryOverflow[] | null
  truncated?: boolean
  member?: boolean
  issues?: { level: string; message: string }[] | null
  engine?: string
}

export interface ComposeQuota extends DailyQuota {
  member: boolean
}

export interface ComposeRequest {
  engine: string
  title: string
  opening: string
  lang: string
}

export interface ComposeReply {
  result?: StoryImportResult | null
  quota?: ComposeQuota | null
  /** The same story in the import's format, for a truncating import. */
  markdown?: string
}

export type GenerationQuota = DailyQuota & WishPrompt

export interface GenerationRequest {
  storyId?: Id
  prompt: string
  lang?: string
}

export interface Generated {
  /** What the service mended or dropped. */
  repairs?: string[] | null
  warnings?: string[] | null
  quota?: Partial<GenerationQuota> | null
}

export interface GeneratedCardUsage extends Generated {
  markup?: string
}

export interface GeneratedTheme extends Generated {
  vars?: Record<string, unknown> | null
}

/** What a model writes here is only in the reply. */
const generating = { ...writing, isRepeatable: true }

export const draftingCalls = {
  importPrompt: call<ImportPrompt | null, { engine: string; lang: string }>()('GET /app/story/import/prompt'),
  importMarkdown: call<StoryImportResult | null, ImportRequest>({ isRepeatable: true })(
    'POST /app/story/import-markdown',
  ),
  composeQuota: call<ComposeQuota | null>()('GET /app/story/compose/quota'),
  compose: call<ComposeReply | null, ComposeRequest>(generating)('POST /app/story/compose'),
  cardUsageQuota: call<GenerationQuota | null>()('GET /app/story/card-usage/quota', (lang?: string) =>
    omitEmpty({ lang }),
  ),
  generateCardUsage: call<GeneratedCardUsage | null, GenerationRequest>(generating)(
    'POST /app/story/card-usage/generate',
  ),
  themeQuota: call<GenerationQuota | null>()('GET /app/story/theme/quota'),
  generateTheme: call<GeneratedTheme | null, GenerationRequest>(generating)('POST /app/story/theme/generate'),
}
