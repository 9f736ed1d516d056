/*
 * Reads five story scripts from JSON while the module loads and fills in fields they may leave
 * out, so a missing or malformed file makes the import itself throw.
 */
import { readFileSync } from 'node:fs'
import type { StoryScript } from '../../src/api/modules/story'

function readTemplate(slug: string): StoryScript {
  const file = new URL(`../../src/features/story/templates/${slug}.json`, import.meta.url)
  const blanks = { cover: '', era: '', relations: '', regexEntries: [], panelTheme: {} }
  // The file's values are spread last and win over the blanks, which are new objects on each call.
  const script = { ...blanks, ...JSON.parse(readFileSync(file, 'utf8')) } as StoryScript
  for (const beat of script.chapters.flatMap(chapter => chapter.beats)) {
    beat.fork ??= false
    beat.options ??= []
  }
  return script
}

/** The app's story templates as complete scripts. Shared by all services: clone before changing one. */
export const templateScripts = {
  cafe: readTemplate('cafe'),
  airport: readTemplate('airport'),
  cinema: readTemplate('cinema'),
  changan: readTemplate('changan'),
  lighthouse: readTemplate('lighthouse'),
}
