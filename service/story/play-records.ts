/** What the reader's routes send of a story and of a play. */
import type {
  StoryHistoryEntry,
  StoryPlayState,
  StoryPlaySummary,
  StoryReaderDetail,
} from '../../src/api/modules/story-reader'
import { dateTimeOf } from '../dates'
import type { Line, WithLines } from '../language'
import { modelsByType } from '../role/models'
import type { UserScope } from '../state'
import { commentsOn } from '../world/comments'
import { findPerson } from '../world/social'
import { fillSlots, forkAt, sceneAt, turnsIn } from './narrator'
import { activePlayOf, positionOf, shown, speakersOf, storyPlaysOf, withCastNames, type Play } from './plays'
import type { Story } from './stories'

const intervalLabels: Record<string, Line> = {
  continuous: { zh: '连读', en: 'Back to back' },
  daily: { zh: '每日一章', en: 'One a day' },
  realtime: { zh: '对齐现实时间', en: 'In real time' },
}

export function cardOf(scope: UserScope, { id, title, subtitle, coverUrl, authorUserId, playCount }: Story) {
  const author = findPerson(scope, authorUserId)
  return {
    id,
    title,
    subtitle,
    coverUrl,
    authorUserId,
    authorName: author?.nickname,
    authorAvatar: author?.avatar,
    playCount: Number(playCount ?? 0),
  }
}

function factsOf(scope: UserScope, story: Story) {
  const { lang, chapters, opening, openingMarkup, regexEntries, panelTheme } = story.content
  return {
    ...cardOf(scope, story),
    lang,
    openingMarkup,
    regexEntries,
    panelTheme,
    opening: fillSlots(opening, lang),
    chapterCount: chapters.length,
    panelAssets: story.assets,
  }
}

export function detailOf(scope: UserScope, story: Story): WithLines<StoryReaderDetail> {
  const { characters, chapters, perms } = story.content
  return {
    ...factsOf(scope, story),
    characters,
    castableCharacters: characters.filter(({ castable }) => castable),
    perms,
    intervalLabel: intervalLabels[chapters.at(1)?.interval ?? ''],
    commentCount: commentsOn(scope, 'STORY', story.id).length,
    activePlayId: scope.user && activePlayOf(scope, story.id)?.playId,
  }
}

export const percentOf = (play: Play) =>
  play.status === 'playing'
    ? Math.round((100 * positionOf(play).turn) / turnsIn(play.script, play.chapter))
    : 100

export function stateOf(scope: UserScope, play: Play): StoryPlayState {
  const { playId, status, trial, script, chapter } = play
  const story = factsOf(scope, play.story)
  const speakers = speakersOf(scope, play)
  const options = status === 'playing' ? forkAt(scope, script, positionOf(play)) : undefined
  return {
    playId,
    status,
    trial,
    story,
    storyId: story.id,
    chapterCount: story.chapterCount,
    panelTheme: story.panelTheme,
    panelAssets: story.panelAssets,
    panelRegexOff: play.hiddenPanels,
    started: positionOf(play).turn > 0 || chapter > 0,
    chapterTitle: script.chapters.at(chapter)?.title,
    percent: percentOf(play),
    messages: play.passages.map(passage => ({
      ...shown(passage),
      role: passage.kind === 'user' ? 'user' : 'narration',
      editable: passage.kind !== 'opening' && passage.chapter === chapter && status !== 'finished',
      versionCount: passage.versions.length,
      versionIndex: passage.current + 1,
    })),
    fork: options
      ? {
          active: true,
          options: options.map(({ text, hint }) => ({ text: withCastNames(scope, play, text), hint })),
        }
      : null,
    speakers: speakers.map(({ name, doll }) => ({
      name,
      agentId: doll?.agentId,
      voiceId: doll && `doll-${doll.agentId}`,
    })),
    scene: sceneAt(scope, chapter),
    userName: scope.user.nickname,
    characterName: speakers[0].name,
    readerBackground: storyPlaysOf(scope).backgrounds.get(story.id) ?? '',
  }
}

const firstLineOf = (play: Play) => play.passages.map(shown).at(-1)?.content.split('\n')[0]

const progressOf = (play: Play) => ({
  playId: play.playId,
  title: play.story.title,
  chapterNo: play.chapter + 1,
  chapterCount: play.script.chapters.length,
})

export function summaryOf(scope: UserScope, play: Play): StoryPlaySummary {
  const { id, coverUrl, authorName } = cardOf(scope, play.story)
  return {
    ...progressOf(play),
    storyId: id,
    coverUrl,
    authorName,
    engine: play.story.engine,
    status: play.status,
    percent: percentOf(play),
    updateDate: dateTimeOf(play.updatedAt),
    lastMessage: play.status === 'finished' ? undefined : firstLineOf(play),
    agentNames: speakersOf(scope, play).flatMap(({ doll }) => doll?.agentName ?? []),
  }
}

export function historyEntryOf(play: Play): WithLines<StoryHistoryEntry> {
  const memories = play.settlements.flatMap(({ choice, items }) =>
    items.filter(item => choice === 'kept' && item.checked),
  )
  const isDream = play.settlements.length > 0 && !memories.length
  return {
    ...progressOf(play),
    outcome: play.status !== 'finished' ? 'playing' : isDream ? 'dream' : 'finished',
    readDate: dateTimeOf(play.updatedAt),
    modelName: modelsByType.LLM.find(({ id }) => id === play.modelId)?.modelName,
    summary: firstLineOf(play),
    memoryCount: memories.length,
    hasSettlement: play.settlements.length > 0,
  }
}
