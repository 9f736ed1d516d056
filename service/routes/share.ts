import type { EntryRecord } from '../../src/api/modules/catalogue'
import { findAgent } from '../agents'
import { findGoods, findPlan } from '../catalogue/store'
import { lineFor } from '../language'
import { byId } from '../records'
import { fileUrl, Refusal, type Call, type Service } from '../service'
import { playTurn, readableStory, startPlay } from '../story/plays'
import { vaultOf } from '../vault/store'

/** The operator's links lead to web pages of their own; these open the app's page for the same thing. */
export function linkTo(
  { context }: Pick<Call, 'context'>,
  route: string,
  query: Record<string, string> = {},
) {
  if (query.id === '') throw new Refusal(400, { zh: '分享的内容不存在', en: 'There is nothing to share' })
  const origin = context.req.header('origin') ?? new URL(context.req.url).origin
  const search = new URLSearchParams(query).toString()
  return { url: `${origin}/#/${route}${search && `?${search}`}` }
}

const entryLink = (call: Pick<Call, 'context'>, route: string, entry: EntryRecord) => ({
  ...linkTo(call, route, { id: String(entry.id) }),
  title: entry.name,
  summary: entry.description,
  cover: entry.coverUrl && fileUrl(call, entry.coverUrl),
})

export function share(service: Service) {
  service.onPublic('POST /app/share/story', call => {
    const story = readableStory(call, call.body.storyId)
    return {
      ...linkTo(call, 'pages/world/story/detail/index', { id: String(story.id) }),
      title: story.title ?? '',
      summary: story.subtitle ?? '',
      cover: story.coverUrl ? fileUrl(call, story.coverUrl) : undefined,
    }
  })
  // A guest plays on the operator's web page. Here the share code is the story's id, and the guest has had one turn.
  service.on('POST /app/share/story/claim', call => {
    const { shareCode, agentId, castings = {} } = call.body
    const play = startPlay(call, readableStory(call, shareCode), { agentId: agentId?.toString(), castings })
    playTurn(call, play, lineFor(call, { zh: '「请问，这里有人吗？」', en: '“Excuse me, is anybody here?”' }))
    return { playId: play.playId }
  })
  service.on('POST /app/share/plan', call =>
    entryLink(call, 'diyVudPage/avatar/plan-detail', findPlan(call, call.body.planId)),
  )
  service.on('POST /app/share/item', call =>
    entryLink(call, 'diyVudPage/avatar/item-detail', findGoods(call, call.body.itemId)),
  )
  service.on('POST /app/share/vault/item', call => {
    const item = byId(vaultOf(call).items, call.body.itemId, {
      zh: '这件娃物已经不在了',
      en: 'This item is no longer there',
    })
    return {
      ...linkTo(call, 'pages/world/vault/item/index', { id: String(item.id) }),
      title: item.name ?? '',
    }
  })
  service.on('POST /app/share/vault', call => {
    const { dollItemId } = call.body
    return linkTo(
      call,
      'pages/world/vault/overview/index',
      dollItemId ? { scope: 'doll', dollId: String(dollItemId) } : {},
    )
  })
  service.on('POST /app/share/wacal', call => linkTo(call, 'pages/world/wacal/index/index'))
  // A guest's trial chat takes place on the operator's web page, so there is none to take over here.
  service.on('POST /app/share/agent/claim', () => {})
  service.onPublic('POST /app/share/agent', call => {
    const agent = findAgent(call, call.body.agentId)
    if (!agent) throw new Refusal(404, { zh: '这只娃已经不在了', en: 'This doll is no longer there' })
    return {
      ...linkTo(call, 'pages/world/detail/index', { id: agent.agentId }),
      title: agent.agentName,
      summary: agent.introduction,
      cover: agent.agentLogo && fileUrl(call, agent.agentLogo),
    }
  })
}
