import { computed, proxyRefs } from 'vue'
import type { StoryBeat, StoryChapter } from '@/api/modules/story'
import { lintCardTags, listCardRoots } from '@/features/story/markup/grammar'
import { isBlankChapter, isBlankCharacter, isFilled } from '@/features/story/script'
import { t } from '@/texts'
import { perItem } from './per-item'
import type { Quotas } from './quotas'
import type { Story } from './story'

export type Step = 1 | 2 | 3
export type Gaps = ReturnType<typeof createGaps>

/** A field's path, as in refusals, and what is wrong with it; false or empty when nothing is. */
type Finding = [path: string, message: string | false]
type Rules = Pick<Story, 'script' | 'engine' | 'hasChapters' | 'readerPlaysRole' | 'primaryMax'>

export const maxCardKinds = 6
export const forkOptions = { min: 2, max: 4 }

const messagesOf = (findings: Finding[]) =>
  new Map(findings.filter((finding): finding is [string, string] => !!finding[1]))

function cardUsageError(markup: string, quota: number) {
  const issue = lintCardTags(markup).at(0)
  if (issue)
    return t(issue.code === 'tagOrder' ? 'story.cardUsage.tagOrder' : 'story.cardUsage.tagMissing', [
      issue.name,
    ])
  if (listCardRoots(markup).length > maxCardKinds) return t('story.cardUsage.tooManyShort', [maxCardKinds])
  return markup.length > quota && t('story.cardUsage.tooLong', [quota])
}

const isIncomplete = ({ what, until, fork, options }: StoryBeat) =>
  !what || !until || (fork && options.filter(({ text }) => text).length < forkOptions.min)

export const primaryLimitText = ({ engine, primaryMax }: Rules) =>
  t(engine === 'otome' ? 'story.errPrimaryMaxOtome' : 'story.errPrimaryMax', [primaryMax])

/** Why the beat page cannot be confirmed, or ''. */
export function firstBeatError({ beats }: StoryChapter): string {
  for (const [index, { what, until, fork, options }] of beats.entries()) {
    const number = [index + 1]
    if (!isFilled(what)) return t('story.errBeatWhatAt', number)
    if (!isFilled(until)) return t('story.errBeatUntilAt', number)
    if (!fork) continue
    if (options.length < forkOptions.min || options.length > forkOptions.max)
      return t('story.errForkCountAt', number)
    if (!options.every(({ text }) => isFilled(text))) return t('story.errForkTextAt', number)
  }
  return ''
}

/** What is still missing or wrong on each step. */
export function createGaps(story: Rules, quotas: Pick<Quotas, 'cardUsage'>) {
  const cardUsage = computed(() => cardUsageError(story.script.openingMarkup, quotas.cardUsage))
  const header = computed(() => {
    const { title, subtitle, lang, cover, opening } = story.script
    return messagesOf([
      ['title', !title && t('story.errTitle')],
      ['subtitle', !subtitle && t('story.errSubtitle')],
      ['lang', !lang && t('story.errLang')],
      ['cover', !cover && t('story.errCover')],
      ['opening', !opening && t(story.hasChapters ? 'story.errOpening' : 'story.errSeed')],
      ['openingMarkup', cardUsage.value],
    ])
  })

  const isBlank = perItem(isBlankChapter)
  const hasTitle = perItem(({ title }: StoryChapter) => !!title)
  const hasClosing = perItem(({ closing }: StoryChapter) => !!closing)
  const incompleteBeats = perItem(({ beats }: StoryChapter) => beats.filter(isIncomplete).length)
  const chapterGaps = (skipBlank: boolean) =>
    messagesOf(
      story.script.chapters.flatMap((chapter, index): Finding[] => {
        if (!story.hasChapters || (skipBlank && isBlank(chapter))) return []
        const path = `chapter[${index}]`
        const beats = incompleteBeats(chapter)
        return [
          [`${path}.title`, !hasTitle(chapter) && t('story.errChapterTitle')],
          [`${path}.closing`, !hasClosing(chapter) && t('story.errClosing')],
          [`${path}.interval`, index > 0 && !chapter.interval && t('story.errInterval')],
          [`${path}.beats`, beats > 0 && t('story.errBeats', [beats])],
        ]
      }),
    )
  const chapters = computed(() => chapterGaps(true))
  const chaptersOnScreen = computed(() => chapterGaps(false))

  const roles = computed(() => {
    const { characters } = story.script
    const hasReader = characters.some(({ cast }) => cast === 'reader')
    const hasOthers = characters.some(role => role.cast !== 'reader' && !isBlankCharacter(role))
    const primaryCount = characters.filter(({ primary }) => primary).length
    return messagesOf([
      ...characters.flatMap((role, index): Finding[] =>
        isBlankCharacter(role)
          ? []
          : [
              [`character[${index}].name`, !isFilled(role.name) && t('story.errCharacterName')],
              [
                `character[${index}].setting`,
                story.hasChapters && !isFilled(role.setting) && t('story.errCharacterSetting'),
              ],
            ],
      ),
      ['readerRole', story.readerPlaysRole && !hasReader && t('story.errReaderRole')],
      ['characters', story.readerPlaysRole && hasReader && !hasOthers && t('story.errCastTarget')],
      ['characters', primaryCount > story.primaryMax && primaryLimitText(story)],
    ])
  })

  const blocking = { 1: header, 2: chapters, 3: roles }
  const steps: Step[] = [1, 2, 3]
  return proxyRefs({
    /** Messages by path. A blank chapter is marked here, but never blocks a trial or publishing. */
    of: (step: Step) => (step === 2 ? chaptersOnScreen : blocking[step]).value,
    firstBlockingStep: () => steps.find(step => blocking[step].value.size),
    missingCount: computed(() => steps.reduce((sum, step) => sum + blocking[step].value.size, 0)),
  })
}
