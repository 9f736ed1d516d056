/**
 * Who may set a query parameter:
 * - `link`: anybody, also a link from outside. Only these appear in the address bar.
 * - `app`: only the app itself. It survives a reload.
 * - `once`: only the app itself, and a reload drops it. For secrets and for what acts without a tap.
 */
export type ParameterAccess = 'link' | 'app' | 'once'

export interface RouteRecord {
  /** Key of the text that names the page. */
  title: string
  /** The page's query parameters; all others are dropped. */
  query?: Record<string, ParameterAccess>
  /**
   * The page needs a login: its first request refused with 401 opens the login page. Not for a conversation, over which
   * it would open by itself.
   */
  login?: true
  /** The parameter with the id of the record that the page changes. There is only one open page for each record. */
  edits?: string
  /** The page as a whole does not scroll; its own areas do. */
  ownScroll?: true
  /** No over-scroll bounce. */
  bounce?: false
  pullDownRefresh?: true
  /** The page cannot be left by a swipe from the left edge. */
  backSwipe?: false
  /** The page and its layers keep the night colours in both themes. */
  night?: true
}

export const entryRoute = 'pages/home/index/index'
export const callRoute = 'pages/world/call/index'

const routes = {
  'pages/home/index/index': {
    title: 'footer.reRu',
    query: { agentId: 'link', openAddAgent: 'once' },
    bounce: false,
  },
  'pages/world/index/index': { title: 'footer.quenvale', query: { keyword: 'app' }, bounce: false },
  'pages/auth/login/index': { title: 'auth.loginPa', query: { redirect: 'link', inviteCode: 'link' } },
  'pages/auth/import/index': { title: 'importAgent.navTitle', query: { agentId: 'link' } },
  'pages/auth/register/index': { title: 'auth.register', query: { isEmail: 'link' } },
  'pages/auth/retrievePassword/index': { title: 'auth.retrievePassword', query: { isEmail: 'link' } },
  'pages/auth/bindAccount/index': {
    title: 'auth.bindAccountTitle',
    query: { bindToken: 'once', nickname: 'app', redirect: 'app' },
  },
  'pages/world/detail/index': {
    title: 'world.detail',
    query: { id: 'link', share: 'link', guest: 'link', adopt: 'link', browse: 'app', isSelf: 'app' },
    ownScroll: true,
    bounce: false,
  },
  'pages/world/user/index': {
    title: 'settings.userCenter',
    query: { userId: 'link', invite: 'link', identityAuth: 'once' },
    bounce: false,
  },
  'pages/world/chat/index': {
    edits: 'agentId',
    title: 'chat.pageTitle',
    query: { agentId: 'link', agentName: 'app', avatar: 'app', status: 'app', trial: 'app', msg: 'once' },
    ownScroll: true,
    bounce: false,
  },
  'pages/world/chat/share/index': { title: 'chat.sharePageTitle', query: { roomId: 'once' } },
  'pages/world/foster/share/index': {
    title: 'foster.shareTitle',
    query: { agentId: 'app', agentName: 'app', agentAvatar: 'app' },
    bounce: false,
  },
  'pages/world/foster/accept/index': {
    title: 'foster.acceptTitle',
    query: { code: 'link' },
    bounce: false,
  },
  'pages/world/call/index': {
    title: 'chat.plusItemCall',
    query: { agentId: 'once', agentName: 'once', avatar: 'once', live2d: 'once' },
    ownScroll: true,
    bounce: false,
  },
  'pages/world/group-create/index': { title: 'groupChat.createTitle' },
  'pages/world/group-rooms/index': { title: 'groupChat.roomsTitle' },
  'pages/world/group-chat/index': {
    edits: 'roomId',
    title: 'groupChat.chatTitle',
    query: { sessionId: 'link', roomId: 'link', roomName: 'app' },
    ownScroll: true,
    bounce: false,
  },
  'pages/world/vault/overview/index': {
    title: 'vault.overview.title',
    query: { scope: 'link', dollId: 'link', view: 'link' },
    bounce: false,
    pullDownRefresh: true,
  },
  'pages/world/vault/item/index': { title: 'vault.item.title', query: { id: 'link' } },
  'pages/world/vault/item-form/index': {
    edits: 'id',
    title: 'vault.item.title',
    query: { id: 'link', fromWatch: 'app', name: 'app' },
  },
  'pages/world/vault/todo/index': { title: 'vault.todo.title', query: { dollId: 'link' } },
  'pages/world/vault/due/index': { title: 'vault.due.title', query: { dollId: 'link' } },
  'pages/world/vault/watch/index': { title: 'vault.watch.title' },
  'pages/world/wacal/index/index': { title: 'wacal.title', ownScroll: true, query: { sel: 'link' } },
  'pages/world/wacal/liked/index': { title: 'wacal.likedTitle' },
  'pages/world/wacal/detail/index': { title: 'wacal.detailTitle', query: { id: 'link', date: 'link' } },
  'pages/world/growth/index/index': {
    title: 'home.growthFootprint',
    query: { agentId: 'link', name: 'app' },
    backSwipe: false,
    night: true,
    ownScroll: true,
  },
  'pages/world/murmur/index': {
    title: 'murmur.title',
    query: { tab: 'app' },
    ownScroll: true,
    bounce: false,
  },
  'pages/world/murmur/messages/index': { title: 'murmur.messageTitle', bounce: false, pullDownRefresh: true },
  'pages/world/murmur/agent/index': { title: 'murmur.title', query: { agentId: 'link' }, bounce: false },
  'pages/world/relations/index': {
    title: 'subscription.relationsTitle',
    query: { userId: 'link', type: 'link' },
    ownScroll: true,
    bounce: false,
  },
  'pages/world/story/new/index': { title: 'story.newTitle', bounce: false },
  'pages/world/story/import/index': { title: 'story.import.title', query: { engine: 'link' }, bounce: false },
  'pages/world/story/compose/index': {
    title: 'story.compose.title',
    query: { engine: 'link' },
    bounce: false,
  },
  'pages/world/story/editor/index': {
    edits: 'id',
    title: 'story.editorTitle',
    query: { id: 'link', engine: 'app', draft: 'app' },
    bounce: false,
    backSwipe: false,
  },
  'pages/world/story/cover-crop/index': {
    title: 'story.cropTitle',
    query: { mode: 'app', storyId: 'app', index: 'app', src: 'once' },
    ownScroll: true,
    bounce: false,
  },
  'pages/world/story/library/index': {
    title: 'story.libraryTitle',
    query: { agentId: 'link', name: 'app' },
    bounce: false,
  },
  'pages/world/story/detail/index': {
    title: 'world.detail',
    query: { id: 'link', agentId: 'link', share: 'link', guest: 'link' },
    bounce: false,
  },
  'pages/world/story/play/index': {
    edits: 'playId',
    title: 'story.libraryTitle',
    query: { playId: 'link', storyId: 'link', agentId: 'link', cover: 'app', trial: 'app', preview: 'app' },
    ownScroll: true,
    bounce: false,
    backSwipe: false,
  },
  'pages/world/story/settlement/index': {
    edits: 'playId',
    title: 'story.settleBox',
    query: { playId: 'app', mode: 'app', chapterIndex: 'app' },
    bounce: false,
  },
  'pages/sound/vud/index': { title: 'sound.title', query: { tab: 'link' } },
  'pages/relation/index': {
    edits: 'agentId',
    title: 'common.relationGraph',
    login: true,
    query: { agentId: 'link' },
    ownScroll: true,
    bounce: false,
  },
  'pages/sound/vud/clone': { edits: 'id', title: 'sound.cloneTitle', query: { id: 'app', replaces: 'app' } },
  'pages/sound/vud/design': {
    edits: 'id',
    title: 'sound.designPage.title',
    query: { id: 'app', name: 'app', count: 'app', replaces: 'app' },
  },
  'pages/sound/vud/mix': { edits: 'id', title: 'sound.mixPage.title', query: { id: 'app', name: 'app' } },
  'pages/voiceprint/index': { edits: 'agentId', title: 'voiceprint.title', query: { agentId: 'link' } },
  'pages/device/management/index': {
    title: 'device.deviceManagement',
    login: true,
    query: { agentId: 'link' },
  },
  'pages/settings/userCenter/index': { title: 'settings.userCenterTitle', login: true },
  'pages/settings/push/index': { title: 'settings.pushNotifications', login: true },
  'pages/settings/accountBinding/index': { title: 'settings.accountBinding', login: true },
  'pages/user/profile/index': { title: 'settings.editProfile', ownScroll: true, bounce: false },
  'pages/member/index': { title: 'member.plusName', bounce: false },
  'pages/wa/recharge/index': { title: 'wa.rechargeTitle', query: { productId: 'app' }, bounce: false },
  'pages/wa/detail/index': { title: 'wa.detailTitle', bounce: false },
  'pages/wa/tasks/index': { title: 'waTask.title', login: true, bounce: false },
  'pages/wa/tasks/detail': { title: 'waTask.detailTitle', query: { id: 'link' }, login: true, bounce: false },
  'pages/wa/tasks/completed': { title: 'waTask.completedTitle', login: true, bounce: false },
  'pages/webview/index': { title: '', query: { url: 'link' } },
  'pages/avatar/index': {
    title: 'footer.zaoWa',
    query: { tab: 'app', keyword: 'app', scale: 'app', sort: 'app', category: 'app' },
    bounce: false,
    pullDownRefresh: true,
  },
  'pages/Regarding/index': { title: 'regarding.title' },
  'pages/help/index': { title: 'help.title' },
  'pages/user/identityAuth/index': {
    title: 'identity.pageTitle',
    login: true,
    query: { overseas: 'link', from: 'link' },
  },
  'pages/user/identityAuth/verify/index': { title: 'identity.pageTitle', query: { mode: 'app' } },
  'pages/user/guardian/index': { title: 'guardian.pageTitle', query: { from: 'link' } },
  'pages/message/index/index': { title: 'message.title', pullDownRefresh: true },
  'pages/message/notice/index': { title: 'message.noticeTitle', query: { id: 'link' } },
  'diyVudPage/avatar/detail': {
    edits: 'draftId',
    title: 'footer.zaoWa',
    query: { id: 'link', draftId: 'link' },
    ownScroll: true,
    bounce: false,
  },
  'diyVudPage/avatar/order-detail': { title: 'avatarOrderDetail.title', query: { draftId: 'link' } },
  'diyVudPage/avatar/plan-preview': {
    title: 'avatarSelect.planPreviewTitle',
    query: { id: 'link', index: 'app' },
    ownScroll: true,
    bounce: false,
  },
  'diyVudPage/avatar/plan-detail': { title: 'avatarSelect.planDetailTitle', query: { id: 'link' } },
  'diyVudPage/avatar/model-select': { title: 'avatarSelect.selectModelTitle' },
  'diyVudPage/avatar/plan-submit': {
    title: 'avatarSelect.submitEntryTitle',
    query: { name: 'app' },
    ownScroll: true,
    bounce: false,
  },
  'diyVudPage/avatar/item-preview': {
    title: 'avatarSelect.itemPreviewTitle',
    query: { id: 'link', index: 'app' },
    ownScroll: true,
    bounce: false,
  },
  'diyVudPage/avatar/item-detail': {
    title: 'avatarSelect.itemDetailTitle',
    query: { id: 'link' },
    bounce: false,
  },
  'diyVudPage/avatar/item-submit': {
    edits: 'itemId',
    title: 'avatarSelect.itemSubmitTitle',
    query: { mode: 'app', itemId: 'app', name: 'app', category: 'app', source: 'app' },
    ownScroll: true,
    bounce: false,
  },
  'diyVudPage/avatar/pay-success': { title: 'avatarPaySuccess.title' },
  'homeCom/chat-history/index': {
    title: 'chat.historyTitle',
    login: true,
    query: { agentId: 'link', agentName: 'app', avatar: 'app' },
  },
  'homeCom/chat-history/detail': {
    title: 'chat.historyDetailTitle',
    query: { agentId: 'link', sessionId: 'link', highlightId: 'link', agentName: 'app', avatar: 'app' },
  },
  'homeCom/role-config/index': {
    edits: 'agentId',
    title: 'roleConfig.title',
    login: true,
    query: { agentId: 'link' },
  },
  'homeCom/persona-quiz/index': {
    edits: 'agentId',
    title: 'personaQuiz.title',
    query: { agentId: 'app', maxChars: 'app' },
  },
} satisfies Record<string, RouteRecord>

export type Route = keyof typeof routes
export const routeTable: Record<Route, RouteRecord> = routes
export const isRoute = (text: string): text is Route => Object.hasOwn(routes, text)

type ParameterOf<R extends Route> = (typeof routes)[R] extends { query: infer Q } ? keyof Q : never

/** The query as a page reads it. Any parameter may be absent. */
export type PageQuery<R extends Route> = { [Name in ParameterOf<R>]?: string }

export type QueryValue = string | number | boolean | null | undefined

/** A route and its query, as arguments or as a value: `openPage(...target)`. Absent and empty values are left out. */
export type PageTarget = [route: Route] | WithQuery<Route>

type WithQuery<R extends Route> = R extends Route
  ? [ParameterOf<R>] extends [never]
    ? never
    : [route: R, query: { [Name in ParameterOf<R>]?: QueryValue }]
  : never
