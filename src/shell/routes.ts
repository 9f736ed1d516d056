export interface RouteRecord {
  title: string
  /** The page as a whole does not scroll; its own areas do. */
  ownScroll?: true
  /** No over-scroll bounce. */
  bounce?: false
  pullDownRefresh?: true
  /** How far from the end, in px, the page's reach-bottom hook runs. */
  reachBottomDistance?: number
  /** The page cannot be left by a swipe from the left edge. */
  backSwipe?: false
  /** The shell draws the title bar; every other page draws its own head. */
  titleBar?: true
}

export const entryRoute = 'pages/home/index/index'

export const routeTable: Record<string, RouteRecord> = {
  'pages/home/index/index': { title: 'Quenvale', bounce: false },
  'pages/world/index/index': { title: 'Quenvale', bounce: false },
  'pages/auth/login/index': { title: '登录' },
  'pages/auth/import/index': { title: '接 TA 回家' },
  'pages/auth/register/index': { title: '注册' },
  'pages/auth/retrievePassword/index': { title: '找回密码' },
  'pages/auth/bindAccount/index': { title: '绑定手机号/邮箱' },
  'pages/world/detail/index': { title: '详情', ownScroll: true, bounce: false },
  'pages/world/user/index': { title: '个人主页', bounce: false },
  'pages/world/chat/index': { title: '跟娃聊天', ownScroll: true, bounce: false },
  'pages/world/chat/share/index': { title: '分享长图' },
  'pages/world/foster/share/index': { title: '分享这只娃', ownScroll: true, bounce: false },
  'pages/world/foster/accept/index': { title: '领养这只娃', ownScroll: true, bounce: false },
  'pages/world/call/index': { title: '语音通话', ownScroll: true, bounce: false },
  'pages/world/group-create/index': { title: '发起群聊' },
  'pages/world/group-rooms/index': { title: '我的群聊' },
  'pages/world/group-chat/index': { title: '群聊', ownScroll: true, bounce: false },
  'pages/world/vault/overview/index': { title: '娃物库', ownScroll: true, bounce: false },
  'pages/world/vault/item/index': { title: '娃物详情' },
  'pages/world/vault/item-form/index': { title: '新增娃物' },
  'pages/world/vault/todo/index': { title: '待处理清单' },
  'pages/world/vault/due/index': { title: '未付款清单' },
  'pages/world/vault/watch/index': { title: '蹲物清单' },
  'pages/world/wacal/index/index': { title: '娃历' },
  'pages/world/wacal/liked/index': { title: '想去的娃展' },
  'pages/world/wacal/detail/index': { title: '娃展详情' },
  'pages/world/growth/index/index': { title: '成长足迹', backSwipe: false },
  'pages/world/murmur/index': { title: '絮语', ownScroll: true, bounce: false },
  'pages/world/murmur/messages/index': { title: '絮语消息', bounce: false },
  'pages/world/murmur/agent/index': { title: '絮语', bounce: false },
  'pages/world/relations/index': { title: '社交关系', bounce: false },
  'pages/world/story/new/index': { title: '新建剧本', bounce: false },
  'pages/world/story/import/index': { title: '生成剧本', bounce: false },
  'pages/world/story/compose/index': { title: '立即生成', bounce: false },
  'pages/world/story/editor/index': { title: '剧本编辑器', bounce: false, backSwipe: false },
  'pages/world/story/cover-crop/index': { title: '裁剪背景相片', ownScroll: true, bounce: false },
  'pages/world/story/library/index': { title: '剧情', bounce: false },
  'pages/world/story/detail/index': { title: '剧本详情', bounce: false },
  'pages/world/story/play/index': { title: '剧情', ownScroll: true, bounce: false, backSwipe: false },
  'pages/world/story/settlement/index': { title: '章末结算', bounce: false },
  'pages/sound/vud/index': { title: '娃音' },
  'pages/relation/index': { title: '关系图', ownScroll: true, bounce: false },
  'pages/sound/vud/clone': { title: '克隆娃音' },
  'pages/sound/vud/design': { title: '设计娃音' },
  'pages/sound/vud/mix': { title: '混音配置' },
  'pages/voiceprint/index': { title: '契音之印' },
  'pages/device/management/index': { title: '设备管理' },
  'pages/settings/userCenter/index': { title: '用户中心' },
  'pages/settings/push/index': { title: '消息通知' },
  'pages/settings/accountBinding/index': { title: '账号绑定' },
  'pages/user/profile/index': { title: '编辑资料', ownScroll: true, bounce: false },
  'pages/member/index': { title: 'QuenvalePlus', ownScroll: true, bounce: false },
  'pages/wa/recharge/index': { title: '瓦片充值', ownScroll: true, bounce: false },
  'pages/wa/detail/index': { title: '瓦片明细', ownScroll: true, bounce: false },
  'pages/wa/tasks/index': { title: '做任务领瓦片', ownScroll: true, bounce: false },
  'pages/wa/tasks/detail': { title: '任务详情', ownScroll: true, bounce: false },
  'pages/wa/tasks/completed': { title: '已完成的任务', ownScroll: true, bounce: false },
  'pages/webview/index': { title: '', titleBar: true },
  'pages/avatar/index': { title: '企划', bounce: false, pullDownRefresh: true, reachBottomDistance: 120 },
  'pages/Regarding/index': { title: '关于' },
  'pages/help/index': { title: '帮助与反馈' },
  'pages/user/identityAuth/index': { title: '实名认证' },
  'pages/user/identityAuth/verify/index': { title: '实名认证' },
  'pages/user/guardian/index': { title: '监护人信息验证与同意' },
  'pages/message/index/index': { title: '消息', pullDownRefresh: true },
  'pages/message/notice/index': { title: '公告详情' },
  'diyVudPage/avatar/detail': { title: '企划' },
  'diyVudPage/avatar/order-detail': { title: '下单详情' },
  'diyVudPage/avatar/plan-preview': { title: '企划预览', ownScroll: true, bounce: false },
  'diyVudPage/avatar/plan-detail': { title: '企划详情' },
  'diyVudPage/avatar/model-select': { title: '选模型' },
  'diyVudPage/avatar/plan-submit': { title: '补录词条', ownScroll: true, bounce: false },
  'diyVudPage/avatar/item-preview': { title: '娃物预览', ownScroll: true, bounce: false },
  'diyVudPage/avatar/item-detail': { title: '娃物词条', bounce: false },
  'diyVudPage/avatar/item-submit': { title: '提交娃物词条', ownScroll: true, bounce: false },
  'diyVudPage/avatar/pay-success': { title: '支付完成' },
  'homeCom/chat-history/index': { title: '心语回响' },
  'homeCom/chat-history/detail': { title: '聊天详情' },
  'homeCom/role-config/index': { title: '角色配置' },
  'homeCom/persona-quiz/index': { title: '人设问答' },
}
