import { routeTable, type Route } from '../../src/shell/routes'

export const allRoutes = Object.keys(routeTable) as Route[]

/** The sample record that a page's `id` names. */
const sampleIds: Partial<Record<Route, string>> = {
  'pages/world/detail/index': '3101',
  'pages/world/vault/item/index': '8001',
  'pages/world/vault/item-form/index': '8001',
  'pages/world/story/editor/index': '5001',
  'pages/world/wacal/detail/index': '9001',
  'diyVudPage/avatar/plan-preview': '5001',
  'diyVudPage/avatar/plan-detail': '5001',
  'diyVudPage/avatar/item-preview': '6001',
  'diyVudPage/avatar/item-detail': '6001',
  'pages/world/story/detail/index': '5006',
  'pages/sound/vud/clone': '4002',
  'pages/sound/vud/design': '4002',
  'pages/sound/vud/mix': '4003',
  'pages/world/group-chat/index': '4001',
  'homeCom/chat-history/detail': '2001-0',
  'pages/wa/tasks/detail': '1',
  'pages/message/notice/index': '801',
  'diyVudPage/avatar/detail': '1',
}

/** The page's URL with the ids of sample records, or with `id` in place of each. */
export function urlOf(route: Route, id?: string) {
  const samples = {
    agentId: '2001',
    id: sampleIds[route],
    userId: '1002',
    code: 'moon',
    dollId: '8001',
    draftId: '7006',
    storyId: '5005',
    playId: '6001',
    roomId: '4001',
    sessionId: sampleIds[route],
  }
  const query = Object.entries(samples)
    .filter(([name]) => routeTable[route].query?.[name])
    .map(([name, sample]) => [name, id ?? sample ?? ''])
  return `/${route}?${new URLSearchParams(query)}`
}
