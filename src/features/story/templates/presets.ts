import type { StoryScript } from '@/api/modules/story'
import { defaultStoryEngine } from '../engines'
import airport from './airport.json'
import cafe from './cafe.json'
import changan from './changan.json'
import cinema from './cinema.json'
import lighthouse from './lighthouse.json'

export interface StoryPreset {
  id: `preset:${string}`
  engine: string
  lang: string
  title: string
  subtitle: string
  /** Fields that a new story leaves empty are left out: normalise it before use. */
  content: Partial<StoryScript>
}

export const storyPresets: readonly StoryPreset[] = Object.entries({
  cafe,
  airport,
  cinema,
  changan,
  lighthouse,
}).map(([slug, content]) => ({
  id: `preset:${slug}`,
  engine: defaultStoryEngine,
  lang: content.lang,
  title: content.title,
  subtitle: content.subtitle,
  content: content as Partial<StoryScript>,
}))

/** The engine's presets, those in the story's language first. */
export const presetsFor = (engine: string, lang?: string): StoryPreset[] =>
  storyPresets
    .filter(preset => preset.engine === engine)
    .sort((a, b) => Number(b.lang === lang) - Number(a.lang === lang))
