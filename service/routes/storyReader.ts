/** The routes of `api.story` that find, start, set and settle a play; its turns are in `storyTurns.ts`. */
import type {
  CastCheck,
  StoryDrawerInfo,
  StoryServicePref,
  StorySettlement,
} from '../../src/api/modules/story-reader'
import { ownAgent } from '../agents'
import { allowanceOf } from '../chat/allowance'
import { lineFor, type WithLines } from '../language'
import { pageOf } from '../paging'
import { isMember } from '../payment/membership'
import { byId, removeEntry } from '../records'
import { modelsByType, voicesByModel } from '../role/models'
import { Refusal, type Call, type Service } from '../service'
import { cardOf, detailOf, historyEntryOf, percentOf, stateOf, summaryOf } from '../story/play-records'
import {
  activePlayOf,
  findPlay,
  listPlays,
  openChapter,
  readableStory,
  readerPrefOf,
  settleChapter,
  startPlay,
  storyPlaysOf,
  suggestMemories,
  type Play,
} from '../story/plays'
import { allStories } from '../story/stories'
import { isBlocking } from '../world/social'
import { demoUrl } from './model'

/** By doll; every other one fits. */
const castChecks: Record<string, WithLines<CastCheck>> = {
  2002: {
    level: 'warn',
    score: 58,
    reason: {
      zh: '夜行灯话少，这个角色却有很多台词。',
      en: 'This doll says little, and the role has many lines.',
    },
  },
  2003: {
    level: 'block',
    score: 21,
    reason: {
      zh: '松烟的人设和这个角色的处境冲突。',
      en: 'The persona does not fit this role.',
    },
    hint: {
      zh: '换一只娃试试，或者先改改 TA 的人设。',
      en: 'Try another doll, or change the persona first.',
    },
  },
}

function libraryRoutes(service: Service) {
  service.on('GET /app/story/reader/library', call => ({
    recommended: allStories(call)
      .filter(
        ({ status, authorUserId }) => status === 'published' && !isBlocking(call, call.user.id, authorUserId),
      )
      .map(story => cardOf(call, story)),
  }))
  service.on('GET /app/story/reader/plays', call => {
    const { agentId } = call.query
    const plays = listPlays(call).filter(
      play => !agentId || [play.agentId, ...Object.values(play.castings)].includes(agentId),
    )
    return pageOf(
      plays.map(play => summaryOf(call, play)),
      call.query,
    )
  })
  service.on('DELETE /app/story/reader/play/{playId}', call => {
    const { plays } = storyPlaysOf(call)
    removeEntry(plays, findPlay(call, call.params.playId))
  })
  service.on('GET /app/story/reader/history', call => listPlays(call, call.query.storyId).map(historyEntryOf))
  service.onPublic('GET /app/story/reader/detail/{storyId}', call =>
    detailOf(call, readableStory(call, call.params.storyId)),
  )
  service.on('GET /app/story/reader/cast/check', call => {
    const { agentId, agentName } = ownAgent(call, call.query.agentId)
    return (
      castChecks[agentId] ?? {
        level: 'ok',
        score: 88,
        reason: { zh: `${agentName}的性子和这个角色很合。`, en: `${agentName} suits this role.` },
      }
    )
  })
  // Without castings it continues the unfinished play.
  service.on('POST /app/story/reader/start', call => {
    const story = readableStory(call, call.query.storyId)
    const active = Object.keys(call.body).length ? undefined : activePlayOf(call, story.id)
    return stateOf(
      call,
      active ?? startPlay(call, story, { agentId: call.query.agentId, castings: call.body }),
    )
  })
  service.on('POST /app/story/reader/trial/{storyId}', call => {
    const story = readableStory(call, call.params.storyId)
    if (story.authorUserId !== call.user.id)
      throw new Refusal(403, { zh: '只能试跑自己的剧本', en: 'You can only rehearse your own stories' })
    return stateOf(call, startPlay(call, story, { trial: true }))
  })
  service.on('GET /app/story/reader/state/{playId}', call =>
    stateOf(call, findPlay(call, call.params.playId)),
  )
}

async function drawerOf(call: Call, play: Play): Promise<WithLines<StoryDrawerInfo>> {
  const member = isMember(call)
  const access = (isPlusOnly: unknown) => ({ plusOnly: !!isPlusOnly, locked: !!isPlusOnly && !member })
  const { used, limit, tiles } = allowanceOf(call)
  const voices = voicesByModel['tts-porcelain'].map(async ({ id, name, pitch, isPlusOnly }) => ({
    id,
    name,
    ...access(isPlusOnly),
    demoUrl: await demoUrl(call, { pitch }),
  }))
  return {
    storyTitle: play.story.title,
    coverUrl: play.story.coverUrl,
    status: play.status,
    member,
    chapterCount: play.script.chapters.length,
    percent: percentOf(play),
    quotaPercent: Math.round(100 * (1 - used / limit)),
    tileBalance: tiles,
    playedCount: listPlays(call, play.story.id).length,
    currentModelId: play.modelId,
    models: modelsByType.LLM.map(({ id, modelName, consumeMultiplier, isPlusOnly }) => {
      const [name, remark] = lineFor(call, modelName).split(' · ')
      return {
        id,
        name,
        remark,
        consumeMultiplier: Number(consumeMultiplier ?? 1),
        ...access(isPlusOnly),
      }
    }),
    voices: [
      {
        id: '',
        name: { zh: '她自己的声线', en: 'Her own voice' },
        remark: { zh: '她平时说话的声音', en: 'The voice your doll always speaks with' },
      },
      ...(await Promise.all(voices)),
    ],
    pref: readerPrefOf(call),
  }
}

function settingRoutes(service: Service) {
  service.on('GET /app/story/reader/drawer/{playId}', call =>
    drawerOf(call, findPlay(call, call.params.playId)),
  )
  service.on(
    'POST /app/story/reader/pref',
    (call): StoryServicePref => {
      const pref = readerPrefOf(call)
      const { tileConsumeEnabled = pref.tileConsumeEnabled, ...patch } = call.body
      return Object.assign(pref, patch, { tileConsumeEnabled: !!tileConsumeEnabled })
    },
    { keepsFlags: true },
  )
  service.on('POST /app/story/reader/model', call => {
    const model = byId(modelsByType.LLM, call.body.modelId, {
      zh: '没有这个模型',
      en: 'There is no such model',
    })
    if (model.isPlusOnly && !isMember(call))
      throw new Refusal(55006, { zh: '这是会员专属的叙事模型', en: 'This narrator model is for members' })
    return stateOf(call, Object.assign(findPlay(call, call.body.playId), { modelId: model.id }))
  })
  service.on('POST /app/story/reader/background', call => {
    const { storyId, objectPath } = call.body
    if (objectPath && !isMember(call))
      throw new Refusal(55006, { zh: '换背景是会员功能', en: 'Backgrounds are a member feature' })
    storyPlaysOf(call).backgrounds.set(Number(storyId), objectPath)
    return objectPath
  })
  service.on('POST /app/story/reader/regex/toggle', call => {
    const { playId, regexId, enabled } = call.body
    const play = findPlay(call, playId)
    return (play.hiddenPanels = [
      ...play.hiddenPanels.filter(id => id !== regexId),
      ...(enabled ? [] : [regexId]),
    ])
  })
}

function settlementOf(call: Call, play: Play, chapter: number): StorySettlement {
  const committed = play.settlements.at(chapter)
  if (!committed && (chapter !== play.chapter || play.status !== 'chapter_end'))
    throw new Refusal(400, { zh: '这一章还没有结束', en: 'This chapter is not over yet' })
  return {
    chapterNo: chapter + 1,
    chapterCount: play.script.chapters.length,
    title: play.script.chapters.at(chapter)?.title,
    coverUrl: play.story.coverUrl,
    scene: !play.script.chapters.length,
    hasCast: Object.keys(play.castings).length > 0,
    readonly: !!committed,
    items:
      committed?.items.map(item => ({ ...item, checked: item.checked && committed.choice === 'kept' })) ??
      suggestMemories(call, play),
  }
}

function endingRoutes(service: Service) {
  service.on('POST /app/story/reader/end-chapter/{playId}', call => {
    const play = findPlay(call, call.params.playId)
    if (play.status === 'playing') play.status = 'chapter_end'
    return stateOf(call, play)
  })
  service.on('POST /app/story/reader/finish/{playId}', call =>
    stateOf(call, Object.assign(findPlay(call, call.params.playId), { status: 'finished' })),
  )
  service.on('POST /app/story/reader/settle/{playId}', call => {
    const play = findPlay(call, call.params.playId)
    return settlementOf(call, play, play.chapter)
  })
  service.on('GET /app/story/reader/settle/view/{playId}', call => {
    const play = findPlay(call, call.params.playId)
    return settlementOf(
      call,
      play,
      Number(call.query.chapterIndex ?? Math.max(0, play.settlements.length - 1)),
    )
  })
  service.on('POST /app/story/reader/settle/commit', call => {
    const { playId, chapterIndex, choice, items } = call.body
    const play = findPlay(call, playId)
    if (play.status !== 'chapter_end' || chapterIndex !== play.chapter)
      throw new Refusal(400, { zh: '这一章已经结算过了', en: 'This chapter was already settled' })
    if (choice !== 'replay') return { lastChapter: settleChapter(call, play, { choice, items }) }
    openChapter(call, play, play.chapter)
    return { lastChapter: false }
  })
}

export function storyReader(service: Service) {
  libraryRoutes(service)
  settingRoutes(service)
  endingRoutes(service)
}
