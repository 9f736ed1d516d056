import { t } from '@/texts'

/** The service decides which engines are offered; it may list codes that these tables lack. */
type ByEngine<T> = Readonly<Partial<Record<string, T>>>

export const defaultStoryEngine = 'chapter-beat'

const engineTextKeys: ByEngine<string> = {
  'chapter-beat': 'chapterBeat',
  cocreate: 'cocreate',
  otome: 'otome',
}

export const engineVisuals: ByEngine<{ tone: 'gold' | 'violet' | 'rose'; icon: string; art: string }> = {
  'chapter-beat': {
    tone: 'gold',
    icon: '/static/story/new/chapter-icon.png',
    art: '/static/story/new/chapter-art.png',
  },
  cocreate: {
    tone: 'violet',
    icon: '/static/story/new/cocreate-icon.png',
    art: '/static/story/new/cocreate-art.png',
  },
  otome: { tone: 'rose', icon: '/static/story/new/otome-icon.png', art: '/static/story/new/otome-art.png' },
}

/** An engine without an entry has no limit. */
export const primaryCharacterLimits: ByEngine<number> = { 'chapter-beat': 3, otome: 4 }

/** The engine's own wording of a text, or '' so that the caller can fall back to a generic one. */
export function engineText(code: string, key: string): string {
  const group = engineTextKeys[code]
  if (!group) return ''
  const path = `story.engines.${group}.${key}`
  const text = t(path)
  return text === path ? '' : text
}
