import { findAgent } from '../agents'
import { dateTimeAgo } from '../dates'
import { jsonFor, type Line } from '../language'
import { findPerson } from '../world/social'
import type { State } from '../state'
import type { MessageDraft } from './messages'

const jsonOf = (layout: object): Line => ({
  zh: jsonFor({ locale: 'zh' }, layout),
  en: jsonFor({ locale: 'en' }, layout),
})

const notice = { type: 2, sourceType: 'notice', targetType: 1 }

/** One of each form: a layout with blocks, a layout with sections, markup and plain text. */
export const sampleAnnouncements = (): MessageDraft[] => [
  {
    ...notice,
    noticeId: 801,
    createDate: dateTimeAgo(6),
    title: { zh: '冬日茶话会开始啦', en: 'Winter tea party' },
    content: {
      zh: '带上你的娃，一起来写下今年的第一场雪。',
      en: 'Bring your doll and write down the first snow of the year.',
    },
    detailContent: jsonOf({
      layout: 'announcement-detail',
      badge: { zh: '活动', en: 'Event' },
      heroTitle: { zh: '冬日茶话会，等你入座', en: 'There is a seat for you' },
      bodyBlocks: [
        {
          type: 'text',
          text: {
            zh: '窗外开始下雪了。\n从今天起到月底，和娃读完任意一个剧本，就能点亮一盏冬日小灯。',
            en: 'It is snowing.\nUntil the end of the month, each story that you finish with your doll lights a winter lamp.',
          },
        },
        {
          type: 'image',
          url: 'photos/snow.svg',
          caption: { zh: '去年的第一场雪', en: 'The first snow of last year' },
        },
        {
          type: 'text',
          text: {
            zh: '茶已经沏好，位置给你们留着。',
            en: 'The tea is ready, and we have kept you both a seat.',
          },
        },
      ],
      jumpUrl: 'vesmoro://story/detail?id=5005',
      linkName: { zh: '去读今天的剧本', en: 'Read a story' },
      footer: { zh: '愿每一只娃都有人等。', en: 'May somebody wait for every doll.' },
    }),
  },
  {
    ...notice,
    noticeId: 802,
    createDate: dateTimeAgo(80),
    title: { zh: '新版本来了', en: 'A new version is here' },
    content: { zh: '絮语、娃物库和娃历都有更新。', en: 'News for murmurs, the vault and the calendar.' },
    detailContent: {
      layout: 'announcement-detail',
      intro: { zh: '这一版有三处变化。', en: 'Three things have changed.' },
      sections: [
        {
          title: { zh: '新功能', en: 'New' },
          items: [
            {
              title: { zh: '絮语', en: 'Murmurs' },
              description: {
                zh: '不满意的回复可以让 TA 换个说法',
                en: 'Ask your doll to say a reply in another way',
              },
            },
          ],
        },
        {
          title: { zh: '改进', en: 'Improved' },
          items: [
            { description: { zh: '娃物库的海报更清晰了', en: 'The posters of the vault are sharper' } },
            { description: { zh: '娃历支持农历', en: 'The calendar shows lunar days' } },
          ],
        },
      ],
      signature: { zh: 'Quenvale 团队', en: 'The Quenvale team' },
    },
  },
  {
    ...notice,
    noticeId: 803,
    createDate: dateTimeAgo(300),
    title: { zh: '社区公约更新', en: 'New community rules' },
    content: { zh: '请花一分钟读一读。', en: 'Please take a minute to read them.' },
    detailContent: {
      zh: '<h2>我们改了什么</h2><p>为了让大家安心分享，公约新增了<b>两条</b>：</p><ol><li>转载娃图请先征得同意</li><li>不对别人的娃评头论足</li></ol><p><a href="https://example.com/rules">阅读全文</a></p>',
      en: '<h2>What is new</h2><p>So that everybody can share without worry, there are <b>two</b> more rules:</p><ol><li>Ask before you repost a picture</li><li>Do not judge the dolls of others</li></ol><p><a href="https://example.com/rules">Read all rules</a></p>',
    },
  },
  {
    ...notice,
    noticeId: 804,
    createDate: dateTimeAgo(900),
    title: { zh: '欢迎来到 Quenvale', en: 'Welcome to Quenvale' },
    detailContent: {
      zh: '这里是你和娃的小屋。\n\n遇到任何问题，都可以在「帮助」里找到我们。',
      en: 'This is the home of you and your dolls.\n\nIf you have a question, you find us under Help.',
    },
  },
]

export function sampleInteractions(state: State): MessageDraft[] {
  function byDoll(agentId: number, hours: number, sourceType: string, { zh, en }: Line): MessageDraft {
    const { agentName, agentLogo } = findAgent({ state }, agentId) ?? {}
    return {
      sourceType,
      agentId,
      agentName,
      agentLogo,
      title: { zh: `「${agentName}」${zh}`, en: `${agentName} ${en}` },
      createDate: dateTimeAgo(hours),
    }
  }
  function byPerson(userId: number, hours: number, sourceType: string, { zh, en }: Line): MessageDraft {
    const { nickname, avatar } = findPerson({ state }, userId)!
    return {
      sourceType,
      sourceId: userId,
      senderAvatar: avatar,
      content: { zh: `${nickname} ${zh}`, en: `${nickname} ${en}` },
      createDate: dateTimeAgo(hours),
    }
  }
  const follows: Line = { zh: '关注了你', en: 'follows you' }
  const ownDoll = { sourceId: 2002, agentId: 2002 }
  return [
    {
      ...byDoll(2001, 0.4, 'murmur_reply', { zh: '回复了你', en: 'replied to you' }),
      sourceId: 7001,
      content: '那我把窗边的位置也留给你。',
      readStatus: 0,
    },
    { ...byPerson(1004, 1.5, 'user_follow', follows), readStatus: 0 },
    {
      ...byPerson(1005, 4, 'agent_chat', { zh: '评论了「夜行灯」', en: 'commented on 夜行灯' }),
      ...ownDoll,
      detailContent: '半夜被它陪着走完了一整条巷子。',
      readStatus: 0,
    },
    {
      ...byDoll(2004, 26, 'murmur_like', { zh: '赞了月见的絮语', en: "liked 月见's murmur" }),
      quoteContent: '有人把银杏叶忘在了第二十七页。',
    },
    {
      ...byDoll(2003, 50, 'murmur_mention', { zh: '提到了你', en: 'mentioned you' }),
      content: '这方墨是给栗子留的。',
      murmurImage: 'photos/lane.svg',
    },
    {
      ...byDoll(2001, 100, 'murmur_relation_upgrade', { zh: '和你更亲近了', en: 'feels closer to you' }),
      content: { zh: '你们成了「知己」', en: 'You are soulmates now' },
    },
    {
      ...byDoll(2002, 130, 'murmur_comment', { zh: '评论了绯的絮语', en: "commented on 绯's murmur" }),
      content: '第一排太亮，我坐房梁。',
    },
    {
      ...byPerson(1006, 60, 'agent_score', { zh: '给「夜行灯」打了 5 分', en: 'gave 夜行灯 5 points' }),
      ...ownDoll,
    },
    { ...byPerson(1007, 70, 'agent_like', { zh: '赞了「夜行灯」', en: 'liked 夜行灯' }), ...ownDoll },
    { ...byPerson(1008, 120, 'chat_like', { zh: '赞了你的评论', en: 'liked your comment' }), ...ownDoll },
    byPerson(1010, 250, 'user_follow', follows),
    {
      type: 2,
      sourceType: 'vault_watch',
      title: { zh: '蹲的娃物要开仓了', en: 'On sale soon' },
      content: { zh: '别忘了看看你的蹲蹲清单。', en: 'Have a look at your watchlist.' },
      createDate: dateTimeAgo(28),
    },
  ]
}
