import type { StoryScript } from '../../src/api/modules/story'
import type { ComposeRequest, ImportPrompt, StoryImportResult } from '../../src/api/modules/story-drafting'
import { benefitsOf, isMember } from '../payment/membership'
import type { WithLines } from '../language'
import type { UserScope } from '../state'
import { lint, textsOf } from './checks'
import { readStoryMarkdown, writeStoryMarkdown } from './markdown'
import { templateScripts } from './templates'

const readerRoles = {
  zh: { name: '你', brief: '读者亲自扮演', setting: '偶然走进这个故事的人，性情由读者自己决定。' },
  en: { name: 'You', brief: 'Played by the reader', setting: 'A newcomer to this story.' },
}

/** A copy of a template with what the engine lacks taken out, and what it needs put in. */
function fitToEngine(template: StoryScript, engine: string): StoryScript {
  const script = structuredClone(template)
  if (engine !== 'chapter-beat') script.chapters = []
  // The lint advises a single fork.
  const forks = script.chapters.flatMap(({ beats }) => beats).filter(({ fork }) => fork)
  for (const beat of forks.slice(1)) Object.assign(beat, { fork: false, options: [] })
  if (engine === 'otome') {
    const reader = readerRoles[script.lang.startsWith('zh') ? 'zh' : 'en']
    script.characters.push({ ...reader, id: 'reader', cast: 'reader', castable: false, primary: true })
  }
  return script
}

export function importPrompt(engine: string, lang: string): ImportPrompt {
  const isChinese = lang.startsWith('zh')
  const template = isChinese ? templateScripts.airport : templateScripts.lighthouse
  const example = writeStoryMarkdown({ ...fitToEngine(template, engine), lang })
  const task = isChinese
    ? '请写一本互动剧本。我想要：{{wish}}\n只输出 Markdown，小标题和栏目名与下面的例子保持一致，内容全部换成新的。'
    : `Write an interactive story in the language ${lang}. My wish: {{wish}}\nAnswer in Markdown only. Keep the section headings and field names of this example and replace all of its content.`
  return {
    engine,
    copyPrompt: `${task}\n\n${example}`,
    wishHint: isChinese ? '（在这里写下题材、人物和氛围）' : '(your theme, characters and mood)',
  }
}

/** In place of a language model: the template that shares the most with the opening continues it. */
export function composeMarkdown({ engine, title, opening, lang }: ComposeRequest): string {
  const likeness = ({ subtitle, opening: text }: StoryScript) =>
    [...opening].filter((_, index) => (subtitle + text).includes(opening.slice(index, index + 2))).length
  const [template] = Object.values(templateScripts)
    .filter(script => script.lang.startsWith('zh') === lang.startsWith('zh'))
    .sort((a, b) => likeness(b) - likeness(a))
  return writeStoryMarkdown({
    ...fitToEngine(template, engine),
    title,
    lang,
    opening: `${opening.replace(/^#+ */gm, '')}\n\n${template.opening}`,
  })
}

const bodyLength = (script: StoryScript) =>
  textsOf(script).reduce((sum, [path, text]) => sum + (path.startsWith('chapter') ? text.length : 0), 0)

export function importStory(
  scope: UserScope,
  engine: string,
  markdown: string,
  truncate = false,
): WithLines<StoryImportResult> {
  const content = readStoryMarkdown(markdown)
  if (!content) return {}
  if (engine !== 'chapter-beat') content.chapters = []
  const limits = benefitsOf(scope)
  const cuttable = [
    { field: 'opening', label: { zh: '开场散文', en: 'Opening' }, limit: limits.storyOpeningMaxChars },
    {
      field: 'openingMarkup',
      label: { zh: '卡片用法', en: 'Card rules' },
      limit: limits.storyCardTemplateMaxChars,
    },
  ] as const
  const overflow = [
    ...cuttable.map(({ field, label, limit }) => ({
      label,
      limit,
      actual: content[field].length,
      truncatable: true,
    })),
    {
      label: { zh: '章节与节拍', en: 'Chapters and beats' },
      limit: limits.storyBodyMaxChars,
      actual: bodyLength(content),
      truncatable: false,
    },
  ].filter(({ actual, limit }) => actual > limit)
  if (truncate) for (const { field, limit } of cuttable) content[field] = content[field].slice(0, limit)
  return {
    engine,
    content,
    overflow,
    truncated: truncate && overflow.some(({ truncatable }) => truncatable),
    member: isMember(scope),
    // A cover never comes with an import, and the editor says so itself.
    issues: lint(content, engine).filter(({ path }) => path !== 'cover'),
  }
}
