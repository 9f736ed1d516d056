import { findAgent } from '../agents'
import { dateTimeAgo } from '../dates'
import { findPerson } from '../world/social'
import type { State } from '../state'
import type { MessageDraft } from './messages'

const notice = { type: 2, sourceType: 'notice', targetType: 1 }

/** One of each form: a layout with blocks, a layout with sections, markup and plain text. */
export const sampleAnnouncements = (): MessageDraft[] => [
  {
    ...{ ...notice, noticeId: 801, createDate: dateTimeAgo(6) },
    title: '冬日茶话会开始啦',
    content: '带上你的娃，一起来写下今年的第一场雪。',
    detailContent: JSON.stringify({
      layout: 'announcement-detail',
      badge: '活动',
      heroTitle: '冬日茶话会，等你入座',
      bodyBlocks: [
        {
          type: 'text',
          text: '窗外开始下雪了。\n从今天起到月底，和娃读完任意一个剧本，就能点亮一盏冬日小灯。',
        },
        { type: 'image', url: 'photos/snow.svg', caption: '去年的第一场雪' },
        { type: 'text', text: '茶已经沏好，位置给你们留着。' },
      ],
      jumpUrl: 'vesmoro://story/detail?id=5005',
      linkName: '去读今天的剧本',
      footer: '愿每一只娃都有人等。',
    }),
  },
  {
    ...{ ...notice, noticeId: 802, createDate: dateTimeAgo(80) },
    title: '新版本来了',
    content: '絮语、娃物库和娃历都有更新。',
    detailContent: {
      layout: 'announcement-detail',
      intro: '这一版有三处变化。',
      sections: [
        { title: '新功能', items: [{ title: '絮语', description: '不满意的回复可以让 TA 换个说法' }] },
        { title: '改进', items: [{ description: '娃物库的海报更清晰了' }, { description: '娃历支持农历' }] },
      ],
      signature: 'Quenvale 团队',
    },
  },
  {
    ...{ ...notice, noticeId: 803, createDate: dateTimeAgo(300) },
    title: '社区公约更新',
    content: '请花一分钟读一读。',
    detailContent:
      '<h2>我们改了什么</h2><p>为了让大家安心分享，公约新增了<b>两条</b>：</p><ol><li>转载娃图请先征得同意</li><li>不对别人的娃评头论足</li></ol><p><a href="https://example.com/rules">阅读全文</a></p>',
  },
  {
    ...{ ...notice, noticeId: 804, createDate: dateTimeAgo(900) },
    title: '欢迎来到 Quenvale',
    detailContent: '这里是你和娃的小屋。\n\n遇到任何问题，都可以在「帮助」里找到我们。',
  },
]

export function sampleInteractions(state: State): MessageDraft[] {
  function byDoll(agentId: number, hours: number, sourceType: string, action: string): MessageDraft {
    const { agentName, agentLogo } = findAgent({ state }, agentId) ?? {}
    return {
      sourceType,
      agentId,
      agentName,
      agentLogo,
      title: `「${agentName}」${action}`,
      createDate: dateTimeAgo(hours),
    }
  }
  function byPerson(userId: number, hours: number, sourceType: string, action: string): MessageDraft {
    const { nickname, avatar } = findPerson({ state }, userId)!
    return {
      sourceType,
      sourceId: userId,
      senderAvatar: avatar,
      content: `${nickname} ${action}`,
      createDate: dateTimeAgo(hours),
    }
  }
  const ownDoll = { sourceId: 2002, agentId: 2002 }
  return [
    {
      ...byDoll(2001, 0.4, 'murmur_reply', '回复了你'),
      sourceId: 7001,
      content: '那我把窗边的位置也留给你。',
      readStatus: 0,
    },
    { ...byPerson(1004, 1.5, 'user_follow', '关注了你'), readStatus: 0 },
    {
      ...byPerson(1005, 4, 'agent_chat', '评论了「夜行灯」'),
      ...ownDoll,
      detailContent: '半夜被它陪着走完了一整条巷子。',
      readStatus: 0,
    },
    { ...byDoll(2004, 26, 'murmur_like', '赞了月见的絮语'), quoteContent: '有人把银杏叶忘在了第二十七页。' },
    {
      ...byDoll(2003, 50, 'murmur_mention', '提到了你'),
      content: '这方墨是给栗子留的。',
      murmurImage: 'photos/lane.svg',
    },
    { ...byDoll(2001, 100, 'murmur_relation_upgrade', '和你更亲近了'), content: '你们成了「知己」' },
    { ...byDoll(2002, 130, 'murmur_comment', '评论了绯的絮语'), content: '第一排太亮，我坐房梁。' },
    { ...byPerson(1006, 60, 'agent_score', '给「夜行灯」打了 5 分'), ...ownDoll },
    { ...byPerson(1007, 70, 'agent_like', '赞了「夜行灯」'), ...ownDoll },
    { ...byPerson(1008, 120, 'chat_like', '赞了你的评论'), ...ownDoll },
    byPerson(1010, 250, 'user_follow', '关注了你'),
    {
      type: 2,
      sourceType: 'vault_watch',
      title: '蹲的娃物要开仓了',
      content: '别忘了看看你的蹲蹲清单。',
      createDate: dateTimeAgo(28),
    },
  ]
}
