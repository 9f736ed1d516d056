import type { StoryScript } from '../../src/api/modules/story'
import type {
  Castings,
  PlayStatus,
  SettlementItem,
  StoryServicePref,
} from '../../src/api/modules/story-reader'
import { findAgent } from '../agents'
import { allowanceOf } from '../chat/allowance'
import { hoursAgo } from '../dates'
import { pick } from '../records'
import { Refusal } from '../service'
import { sampleUserId, slice, userSlice, type UserScope } from '../state'
import { fillSlots, narrate, stockFor, turnsIn, type Position } from './narrator'
import { allStories, type Story } from './stories'

type Scope = Pick<UserScope, 'state' | 'locale'>

/** Each version has a message id of its own. */
export interface Passage {
  /** An opening is the author's text, or the line with which a later chapter begins. */
  kind: 'opening' | 'user' | 'narration'
  chapter: number
  versions: { id: number; content: string }[]
  current: number
}

export interface Play {
  playId: number
  /** A copy: a play goes on as it began when the story is edited or deleted. */
  story: Story
  script: StoryScript
  agentId?: string
  castings: Castings
  trial: boolean
  status: PlayStatus
  /** Counted from 0. */
  chapter: number
  passages: Passage[]
  modelId: string
  hiddenPanels: string[]
  /** By chapter. */
  settlements: { choice: 'kept' | 'dream'; items: SettlementItem[] }[]
  updatedAt: number
}

const idsOf = slice(() => ({ play: 6100, message: 70_000 }))

export const shown = ({ versions, current }: Passage) => versions[current]

export function addVersion(scope: Scope, passage: Passage, content: string) {
  passage.current = passage.versions.push({ id: ++idsOf(scope).message, content }) - 1
}

function addPassage(scope: Scope, play: Play, kind: Passage['kind'], content: string) {
  const passage: Passage = { kind, chapter: play.chapter, versions: [], current: 0 }
  addVersion(scope, passage, content)
  play.passages.push(passage)
  play.updatedAt = Date.now()
}

/** The position before the passage at `end`; by default, after the last. */
export const positionOf = ({ chapter, passages }: Play, end?: number): Position => ({
  chapter,
  turn: passages.slice(0, end).filter(one => one.kind === 'narration' && one.chapter === chapter).length,
})

/** The roles that the model plays; one that a doll is cast in has the doll's name. */
export function speakersOf(scope: Scope, { script, castings, agentId }: Play) {
  const roles = script.characters.filter(({ cast, name }) => cast !== 'reader' && name)
  const speakers = roles.map(({ id, name, primary }) => ({
    name,
    primary,
    doll: findAgent(scope, castings[id]),
  }))
  if (!speakers.length)
    speakers.push({ name: stockFor(scope).unnamed, primary: true, doll: findAgent(scope, agentId) })
  return speakers.map(speaker => ({ ...speaker, name: speaker.doll?.agentName ?? speaker.name }))
}

/** Puts the dolls' names in place of their roles' names. */
export const withCastNames = (scope: Scope, play: Play, text: string) =>
  play.script.characters.reduce((renamed, { id, name }) => {
    const doll = findAgent(scope, play.castings[id])
    return doll && name ? renamed.replaceAll(name, () => doll.agentName) : renamed
  }, text)

export function narrationFor(scope: Scope, play: Play, position: Position, version = 0) {
  const speakers = speakersOf(scope, play)
  // The stock passages are too intimate for a minor role.
  const leads = speakers.filter(({ primary, doll }) => primary || doll)
  const names = (leads.length ? leads : speakers).map(({ name }) => name)
  return withCastNames(scope, play, narrate(scope, play.script, position, names, version))
}

/** Ends the chapter after its last turn, and reopens it when that turn has been deleted. */
export function updateStatus(play: Play) {
  play.status = positionOf(play).turn >= turnsIn(play.script, play.chapter) ? 'chapter_end' : 'playing'
}

export function playTurn(scope: Scope, play: Play, userInput?: string) {
  if (userInput) addPassage(scope, play, 'user', userInput)
  addPassage(scope, play, 'narration', narrationFor(scope, play, positionOf(play)))
  updateStatus(play)
}

export function openChapter(scope: Scope, play: Play, chapter: number) {
  const { opening, chapters, lang } = play.script
  const text = chapter
    ? stockFor(scope)
        .chapter.replace('{n}', String(chapter + 1))
        .replace('{title}', () => chapters[chapter].title)
    : fillSlots(opening, lang)
  Object.assign(play, { chapter, status: 'playing' })
  play.passages = play.passages.filter(passage => passage.chapter < chapter)
  if (text) addPassage(scope, play, 'opening', text)
}

/** Settles the current chapter; true when it was the last. */
export function settleChapter(scope: Scope, play: Play, settlement: Play['settlements'][number]): boolean {
  play.settlements[play.chapter] = settlement
  const isLast = play.chapter + 1 >= play.script.chapters.length
  if (isLast) play.status = 'finished'
  else openChapter(scope, play, play.chapter + 1)
  return isLast
}

/** One line for each of the chapter's last three narrations. */
export const suggestMemories = (scope: Scope, { passages, chapter }: Play): SettlementItem[] =>
  passages
    .filter(passage => passage.kind === 'narration' && passage.chapter === chapter)
    .map((passage, index) => ({
      text: shown(passage).content.split('\n')[0],
      source: stockFor(scope).memorySource.replace('{n}', String(index + 1)),
      checked: true,
    }))
    .slice(-3)

function createPlay(scope: Scope, story: Story, fields: Partial<Play> = {}): Play {
  const copy = structuredClone(story)
  const play: Play = {
    playId: ++idsOf(scope).play,
    story: copy,
    script: copy.content,
    castings: {},
    trial: false,
    status: 'playing',
    chapter: 0,
    passages: [],
    modelId: 'llm-daily',
    hiddenPanels: [],
    settlements: [],
    updatedAt: Date.now(),
    ...fields,
  }
  openChapter(scope, play, 0)
  return play
}

function samplePlays(scope: Scope): Play[] {
  const samples = [
    { playId: 6001, storyId: 5005, turns: 5, hours: 5 },
    { playId: 6002, storyId: 5004, turns: 1, hours: 30 },
    { playId: 6003, storyId: 5004, turns: 40, hours: 200 },
  ]
  return samples.flatMap(({ playId, storyId, turns, hours }) => {
    const story = allStories(scope).find(({ id }) => id === storyId)
    if (!story) return []
    const role = story.content.characters.find(({ castable }) => castable)
    const play = createPlay(scope, story, {
      playId,
      agentId: '2001',
      castings: role ? { [role.id]: '2001' } : {},
    })
    for (let turn = 0; turn < turns && play.status === 'playing'; turn++) {
      playTurn(scope, play, pick(stockFor(scope).sampleReplies, turn))
      if (play.status !== 'playing')
        settleChapter(scope, play, { choice: 'kept', items: suggestMemories(scope, play) })
    }
    return { ...play, updatedAt: hoursAgo(hours) }
  })
}

export const storyPlaysOf = userSlice((user, state, locale) => ({
  plays: user.id === sampleUserId ? samplePlays({ state, locale }) : [],
  /** The object path of the user's own backdrop, by story id. */
  backgrounds: new Map<number, string>(),
}))

export const readerPrefOf = userSlice((): StoryServicePref => ({
  fontScale: 3,
  lineMode: 'cozy',
  typeSpeed: 3,
  backgroundDepth: 50,
  readSpeed: 100,
  ttsVoiceId: '',
  tileConsumeEnabled: false,
}))

/** Refuses to write anything when the free quota is used up and tiles cannot pay. */
export function requireStoryAllowance(scope: UserScope) {
  const { used, limit, tiles } = allowanceOf(scope)
  if (used < limit) return
  if (!readerPrefOf(scope).tileConsumeEnabled)
    throw new Refusal(55001, { zh: '今日免费额度已用完', en: 'No free quota left today' })
  if (tiles <= 0) throw new Refusal(55002, { zh: '瓦片余额不足', en: 'Not enough tiles' })
}

/** Without trials, the latest first. */
export const listPlays = (scope: UserScope, storyId?: unknown) =>
  storyPlaysOf(scope)
    .plays.filter(
      ({ trial, story }) => !trial && (storyId === undefined || String(story.id) === String(storyId)),
    )
    .sort((a, b) => b.updatedAt - a.updatedAt)

export const activePlayOf = (scope: UserScope, storyId: unknown) =>
  listPlays(scope, storyId).find(({ status }) => status !== 'finished')

export function findPlay(scope: UserScope, playId: unknown): Play {
  const play = storyPlaysOf(scope).plays.find(play => String(play.playId) === String(playId))
  if (!play) throw new Refusal(404, { zh: '这段剧情已经不在了', en: 'This playthrough is no longer there' })
  return play
}

/** A story that the user may read: a published one, or their own. */
export function readableStory(scope: UserScope, storyId: unknown): Story {
  const story = allStories(scope).find(({ id }) => String(id) === String(storyId))
  if (!story || (story.status !== 'published' && story.authorUserId !== scope.user?.id))
    throw new Refusal(404, { zh: '这个剧本已经不在了', en: 'This story is no longer there' })
  return story
}

export function startPlay(scope: UserScope, story: Story, fields: Partial<Play> = {}): Play {
  const play = createPlay(scope, story, fields)
  storyPlaysOf(scope).plays.unshift(play)
  if (!play.trial) story.playCount = Number(story.playCount ?? 0) + 1
  return play
}
