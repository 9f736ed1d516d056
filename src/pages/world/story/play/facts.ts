import type { StoryPlayState, StoryReaderDetail } from '@/api/modules/story-reader'
import { isRecord, toText } from '@/features/story/json'
import { enabledEntries, type RegexEntry } from '@/features/story/markup/entries'
import type { PanelThemeVars } from '@/features/story/theme/tokens'
import { readList } from '@/utils/format/values'

export interface FactSources {
  state?: StoryPlayState | null
  detail?: StoryReaderDetail | null
  /** The stored story, which the service may refuse to anybody but its author. */
  document?: Pick<StoryReaderDetail, 'content' | 'script' | 'panelTheme' | 'authorUserId' | 'authorId'> | null
  isTrial: boolean
}

export type Facts = ReturnType<typeof storyFacts>

const firstOf = (...candidates: unknown[]) => toText(candidates.find(Boolean))

/** Takes each fact of a story from the first record that has it. */
export function storyFacts(sources: FactSources) {
  const state = sources.state ?? {}
  const detail = sources.detail ?? {}
  const document = sources.document ?? {}
  const story = state.story ?? {}
  const script = document.content ?? document.script ?? detail.content ?? detail.script ?? {}
  const setting =
    state.setting ?? state.storySetting ?? story.setting ?? detail.setting ?? script.setting ?? {}
  const records = [state, story, detail, script]
  const rules = records.map(record => record.regexPanels ?? record.regexEntries).find(Array.isArray)
  // The detail may carry the published theme, while a trial shows the draft's.
  const themes = [state, sources.isTrial ? {} : detail, script, document].map(record => record.panelTheme)

  return {
    title: firstOf(story.title, state.storyTitle, detail.title, script.title, state.chapterTitle),
    subtitle: firstOf(story.subtitle, state.subtitle, state.storySubtitle, detail.subtitle, script.subtitle),
    authorName: firstOf(story.authorName, state.authorName, detail.authorName, script.authorName),
    authorId: firstOf(
      ...[detail, story, state, document].map(one => one.authorUserId || one.authorId),
    ).trim(),
    avatar: firstOf(
      state.agentAvatar,
      state.agentLogo,
      state.authorAvatar,
      story.avatar,
      detail.authorAvatar,
      detail.authorAvatarUrl,
      detail.avatar,
    ),
    chapterCount:
      Number(state.chapterCount || story.chapterCount || detail.chapterCount || script.chapters?.length) || 0,
    lang: firstOf(story.lang, state.lang, detail.lang, script.lang),
    role: firstOf(setting.role, story.role, detail.role, script.role),
    opening: firstOf(...[setting, ...records].map(record => record.opening)),
    openingMarkup: firstOf(...[setting, ...records].map(record => record.openingMarkup)),
    cover: firstOf(
      state.coverUrl,
      state.cover,
      state.background,
      state.storyCover,
      story.coverUrl,
      story.cover,
      detail.coverUrl,
      detail.cover,
      script.cover,
    ),
    rules: enabledEntries(rules as RegexEntry[]).filter(({ id }) => !readList(state.regexOff).includes(id)),
    theme: (themes.find(isRecord) ?? {}) as PanelThemeVars,
    assets: readList(state.panelAssets ?? state.assets ?? detail.panelAssets ?? detail.assets),
    slots: { user: state.userName ?? '', char: state.characterName ?? '' },
    speakerNames: readList(state.speakers).flatMap(({ name }) => name || []),
    myDollNames: readList(state.speakers).flatMap(({ name, agentId }) => (agentId && name) || []),
  }
}
