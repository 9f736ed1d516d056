/** Brand copy, the same in every language. */
export const slides = [
  {
    picture: '/static/onboarding/shot-chat.jpg',
    eyebrow: 'Quenvale · BJD 专属 AI 陪伴',
    title: '和你的 OC 聊天',
    line: '文字·语音·照片，TA 随时都在',
    chips: ['文字聊天', '语音回复', '照片分享'],
  },
  {
    picture: '/static/onboarding/shot-voice.jpg',
    eyebrow: '一句话，捏出 TA 的声音',
    title: '娃音定制',
    line: '描述音色，反复试听，直到满意',
    chips: ['音色描述', '效果试听', '声音克隆'],
  },
  {
    picture: '/static/onboarding/shot-graph.jpg',
    eyebrow: 'TA 们的羁绊，一张图看清',
    title: 'OC 关系网',
    line: '为你的 OC 之间建立关系图谱',
    chips: ['自由连线', '全屏编辑', '一键存图'],
  },
  {
    picture: '/static/onboarding/shot-vault.jpg',
    eyebrow: '约妆·记账·妆史，一库全收',
    title: '娃物库',
    line: '你的每一只娃，都有自己的档案',
    chips: ['娃物档案', '花费统计', '妆史记录'],
  },
  {
    picture: '/static/onboarding/shot-story.jpg',
    eyebrow: '落笔成戏，与 TA 入梦',
    title: '剧情模式',
    line: '撰写剧情，与 TA 沉浸扮演',
    chips: ['剧情撰写', '沉浸扮演', '自由发展'],
  },
  {
    picture: '/static/onboarding/shot-home.jpg',
    eyebrow: '喜欢·收藏·造娃，一页尽览',
    title: '个性化主页',
    line: '你的专属娃娘空间',
    chips: ['个人主页', '作品收藏', 'Plus 会员'],
  },
]
