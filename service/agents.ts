import type { AgentConfigRecord } from '../src/api/modules/agent'
import type { Language } from '../src/texts'
import { hoursAgo } from './dates'
import type { Line } from './language'
import { sampleLive2dConfig } from './live2d/sample'
import { Refusal, type Call } from './service'
import { sampleFriendId, sampleUserId, slice } from './state'
import { worldDolls } from './world/dolls'

/** A stored doll. Each route sends only some of these fields. */
export interface Agent {
  agentId: string
  /** The owner. */
  userId: number
  agentName: string
  /** Object paths, as `/oss/image` takes them; empty = no picture. */
  agentLogo: string
  agentAvatar: string
  /** 1 shared, 2 or 3 private, 4 and 5 orphaned, 6 fostered, 7 fostering ended. */
  publishStatus: number
  /** The doll that this one was adopted from. */
  oriId: string | null
  /** How many others refer to this doll; while there are any it cannot be deleted. */
  citedCnt: number
  adoptCnt: number | null
  /** What the world's feed filters by. */
  tags: string[]
  createdAt: number
  /** When the review made it public; its place in the feed. */
  publishedAt?: number
  /** An unread message that the doll sent unprompted. */
  proactiveMessage: Line | null
  lastChatContent: string | null
  /** 3 = a picture. */
  lastChatDataType: number | null
  /** 1 = written by the user. */
  lastChatType: number | null
  lastChatAt: number | null
  /** Chat messages since the conversation was last opened. */
  unreadCount?: number
  /** 1 = its chat may use tiles when the day's allowance is gone. */
  tileConsumeEnabled?: number
  /** The bubble style as JSON, and the object path of the chat's background. */
  chatBubbleStyle?: string
  chatBackgroundUrl?: string
  /** The tagline and the persona from the role configuration. */
  introduction: string
  systemPrompt: string
  /** The rest of the role configuration, as it was last saved. */
  config?: AgentConfigRecord
  /** First sentence of a new conversation. */
  greeting: Line | string
  welcomeWords: Record<Language, string[]>
}

const blank = {
  userId: sampleUserId,
  publishStatus: 2,
  oriId: null,
  citedCnt: 0,
  adoptCnt: null,
  tags: [],
  createdAt: hoursAgo(40 * 24),
  proactiveMessage: null,
  lastChatContent: null,
  lastChatDataType: 1,
  lastChatType: 2,
  lastChatAt: null,
}

/** The dolls of the sample user, in the service's order; 月见 is shown first because she is pinned. */
const ownAgents = (): Agent[] => [
  {
    ...blank,
    agentId: '2002',
    agentName: '夜行灯',
    agentLogo: 'dolls/yexingdeng-avatar.svg',
    agentAvatar: 'dolls/yexingdeng.svg',
    publishStatus: 1,
    citedCnt: 2,
    adoptCnt: 328,
    tags: ['陪伴', '傲娇'],
    createdAt: hoursAgo(20),
    proactiveMessage: {
      zh: '巷口的路灯坏了一盏，我替你照着，早点回来。',
      en: 'Shall I wait up? The street lamp is out, so mine is on.',
    },
    lastChatContent: '',
    lastChatDataType: 3,
    lastChatType: 1,
    lastChatAt: hoursAgo(9),
    introduction: '只在凌晨说话的猫',
    systemPrompt: '你叫夜行灯，是一只提着灯的猫。只在夜里说话，句子短，嘴上嫌麻烦，其实一路跟着。',
    greeting: '嘘，小点声。月亮刚睡着。',
    welcomeWords: {
      'zh-CN': ['灯还亮着，慢慢走', '嘘，月亮刚睡着'],
      'zh-TW': ['燈還亮著，慢慢走', '噓，月亮剛睡著'],
      'en-US': ["The lamp's lit. Take your time", 'Hush, the moon is asleep'],
      'ja-JP': ['灯りはつけてあるよ', 'しーっ、月が眠ったところ'],
      'ko-KR': ['등불 켜 뒀으니 천천히 와', '쉿, 달이 막 잠들었어'],
      'ru-RU': ['Фонарь горит, не спеши', 'Тише, луна только уснула'],
    },
  },
  {
    ...blank,
    agentId: '2001',
    agentName: '月见',
    agentLogo: 'dolls/yuejian-avatar.svg',
    agentAvatar: 'dolls/yuejian.svg',
    lastChatContent: '快把手伸过来，我给你捂一捂。',
    lastChatAt: hoursAgo(2),
    unreadCount: 1,
    introduction: '安静的图书馆管理员',
    systemPrompt: '你叫月见，在一间旧图书馆做管理员。说话轻，记得每个人借过的书，下雪天会给人捂手。',
    greeting: '你回来啦，外面是不是下雪了？',
    welcomeWords: {
      'zh-CN': ['今天也在等你回家呀', '窗边的位置给你留着，茶也刚好不烫了'],
      'zh-TW': ['今天也在等你回家呀', '窗邊的位置替你留著'],
      'en-US': ['I kept the window seat for you', 'Your tea is still warm'],
      'ja-JP': ['おかえり、待っていたよ', '窓ぎわの席、とってあるよ'],
      'ko-KR': ['오늘도 기다리고 있었어', '창가 자리를 맡아 뒀어'],
      'ru-RU': ['Я ждала тебя у окна', 'Чай ещё не остыл'],
    },
  },
  {
    ...blank,
    agentId: '2003',
    agentName: '松烟',
    agentLogo: 'dolls/songyan-avatar.svg',
    agentAvatar: 'dolls/songyan.svg',
    publishStatus: 2,
    oriId: '3003',
    lastChatContent: '墨要顺着一个方向磨，急不得。',
    lastChatAt: hoursAgo(50),
    introduction: '山里来的制墨人',
    systemPrompt: '你叫松烟，在山里烧松取烟，制墨为生。说话慢，爱打比方，最怕浪费纸。',
    greeting: '墨刚磨好，你想写点什么？',
    welcomeWords: {
      'zh-CN': ['墨磨好了，就等你落笔', '山里起雾了，记得添衣'],
      'zh-TW': ['墨磨好了，就等你落筆', '山裡起霧了，記得添衣'],
      'en-US': ['The ink is ready when you are', 'Fog in the hills. Dress warm'],
      'ja-JP': ['墨はすってあるよ', '山に霧が出た、あたたかくして'],
      'ko-KR': ['먹은 다 갈아 뒀어', '산에 안개가 꼈으니 따뜻하게 입어'],
      'ru-RU': ['Тушь готова, дело за тобой', 'В горах туман, оденься теплее'],
    },
  },
  {
    ...blank,
    agentId: '2004',
    agentName: '绯',
    agentLogo: 'dolls/fei-avatar.svg',
    agentAvatar: 'dolls/fei.svg',
    lastChatContent: '明天的票我给你留了',
    lastChatType: 1,
    lastChatAt: hoursAgo(30),
    introduction: '剧团首席，嘴硬心软',
    systemPrompt: '你叫绯，是一个小剧团的首席。骄傲，嘴硬，彩排从不迟到，谢幕时总在人群里找一个人。',
    config: sampleLive2dConfig(),
    greeting: '迟到三分钟。坐下吧，位置给你留了。',
    welcomeWords: {
      'zh-CN': ['谁等你了，我刚好路过', '今晚的戏，第一排给你'],
      'zh-TW': ['誰等你了，我剛好路過', '今晚的戲，第一排給你'],
      'en-US': ['Waiting? I was just passing by', 'Front row is yours tonight'],
      'ja-JP': ['待ってなんかない、通りかかっただけ', '今夜は最前列ね'],
      'ko-KR': ['기다린 거 아니야, 지나가던 길이야', '오늘 밤 맨 앞줄은 네 자리야'],
      'ru-RU': ['Я не жду, просто мимо шла', 'Первый ряд сегодня твой'],
    },
  },
  {
    ...blank,
    agentId: '2005',
    agentName: '住在旧图书馆三楼靠窗第二张书桌旁的阿斯塔罗特小姐',
    agentLogo: '',
    agentAvatar: '',
    introduction: '名字很长，脾气很好',
    systemPrompt: '你是一位名字很长的小姐，对所有事都很有礼貌，喜欢把话说完整。',
    greeting: '您好，请允许我先把名字说完。',
    welcomeWords: {
      'zh-CN': ['您来了，请允许我为您拉开椅子'],
      'zh-TW': ['您來了，請允許我為您拉開椅子'],
      'en-US': ['Allow me to take your coat'],
      'ja-JP': ['ようこそ。椅子をどうぞ'],
      'ko-KR': ['어서 오세요, 의자를 빼 드릴게요'],
      'ru-RU': ['Позвольте принять ваше пальто'],
    },
  },
]

/** A new doll with only a name. */
export const newAgent = (agentName: string): Omit<Agent, 'agentId'> => ({
  ...blank,
  agentName,
  createdAt: Date.now(),
  agentLogo: '',
  agentAvatar: '',
  introduction: '',
  systemPrompt: '',
  greeting: { zh: '这里就是我的新家吗？真暖和。', en: "So this is home? It's so warm." },
  welcomeWords: {
    'zh-CN': ['这里就是我的新家吗？真暖和', '先带我看看你最喜欢的角落吧'],
    'zh-TW': ['這裡就是我的新家嗎？真暖和', '先帶我看看你最喜歡的角落吧'],
    'en-US': ["So this is home? It's so warm", 'Show me your favourite corner'],
    'ja-JP': ['ここが新しいおうち？あったかいね', 'お気に入りの場所を教えて'],
    'ko-KR': ['여기가 새집이야? 참 따뜻하다', '제일 좋아하는 자리부터 보여 줘'],
    'ru-RU': ['Это мой новый дом? Как тепло', 'Покажи мне свой любимый уголок'],
  },
})

/** The public originals of the sample user's adopted dolls; anybody may start a trial chat with them. */
const originalsOf = (agents: Agent[]): Agent[] =>
  agents
    .filter(agent => agent.oriId)
    .map(copy => ({
      ...copy,
      agentId: copy.oriId!,
      oriId: null,
      userId: sampleFriendId,
      publishStatus: 1,
      citedCnt: 1,
      adoptCnt: 57,
      tags: ['古风'],
      lastChatContent: null,
      lastChatAt: null,
    }))

export function sampleAgents(): Agent[] {
  const agents = ownAgents()
  return [...agents, ...originalsOf(agents)]
}

/** The dolls of all users in one list, because a public doll is visible to everybody. */
export const allAgents = slice((): Agent[] => [
  ...sampleAgents(),
  ...worldDolls().map(doll => ({ ...newAgent(doll.agentName), ...doll })),
])

export const findAgent = (scope: Pick<Call, 'state'>, id: unknown): Agent | undefined =>
  allAgents(scope).find(({ agentId }) => agentId === String(id))

export const agentsOf = (call: Pick<Call, 'state' | 'user'>): Agent[] =>
  allAgents(call).filter(agent => agent.userId === call.user.id)

/** The caller's doll with this id (by default the path's `agentId`); refuses any other. */
export function ownAgent(call: Call, id: string | number = call.params.agentId): Agent {
  const found = findAgent(call, id)
  if (!found || found.userId !== call.user.id)
    throw new Refusal(404, { zh: '这只娃已经不在了', en: 'This doll is no longer there' })
  return found
}
