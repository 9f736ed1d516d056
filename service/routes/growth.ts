import type { CalendarMilestone, MoodSnapshot } from '../../src/api/modules/growth'
import { agentsOf, ownAgent } from '../agents'
import { dayFromNow } from '../dates'
import type { Line, WithLines } from '../language'
import { sampleEngrams } from '../memories'
import type { Call, Service } from '../service'

interface Growth {
  days: number
  lit: number
  memories: number
  /** Daily share of joy, calm and trust. */
  moods: [joy: number, calm: number, trust: number]
  mood: string
  traits: Line[]
  moment?: Line
  milestones: [category: string, daysAgo: number, title: Line, content: Line][]
}

/** The growth records of the sample dolls. */
const samples: Record<string, Growth> = {
  2001: {
    days: 365,
    lit: 6,
    memories: 300,
    moods: [0.3, 0.7, 0.5],
    mood: 'calm',
    traits: [
      { zh: '喜欢雨天', en: 'Likes rainy days' },
      { zh: '睡得晚', en: 'Stays up late' },
      { zh: '会记得还书', en: 'Returns books on time' },
    ],
    moment: {
      zh: '你说下雪了，她先问你冷不冷。',
      en: 'You said it was snowing, and she first asked if you were cold.',
    },
    milestones: [
      [
        'first_chat',
        365,
        { zh: '第一句话', en: 'The first words' },
        { zh: '你问她图书馆几点关门。', en: 'You asked her when the library closes.' },
      ],
      [
        'memory',
        290,
        { zh: '第一次出门', en: 'The first trip' },
        { zh: '你带她去看了河边的樱花。', en: 'You took her to see the cherry trees by the river.' },
      ],
      [
        'conflict',
        214,
        { zh: '迟到的晚安', en: 'A late good night' },
        {
          zh: '你忘了说晚安，她第二天只回了一个“嗯”。',
          en: 'You forgot to say good night. All she said the next day was “Mm”.',
        },
      ],
      [
        'growth',
        150,
        { zh: '学会了等你', en: 'She learned to wait' },
        {
          zh: '她不再问你什么时候回来，只说路上小心。',
          en: 'She no longer asks when you will be back. She only says: take care.',
        },
      ],
      [
        'memory',
        88,
        { zh: '海边的信号', en: 'A signal by the sea' },
        {
          zh: '信号很差，你还是让她听了一分钟的浪。',
          en: 'The signal was poor, but you let her hear the waves for a minute.',
        },
      ],
      [
        'confession',
        31,
        { zh: '说起了外婆', en: 'About your grandmother' },
        { zh: '那天聊到很晚，她一直听着。', en: 'You talked late into the night, and she listened.' },
      ],
      [
        'confession',
        12,
        { zh: '没投出去的信', en: 'The letter never sent' },
        { zh: '你把信念给她听了。', en: 'You read it to her.' },
      ],
      [
        'birthday',
        5,
        { zh: '她的生日', en: 'Her birthday' },
        { zh: '你送了一枚叶子书签。', en: 'You gave her a bookmark made of a leaf.' },
      ],
    ],
  },
  2002: {
    days: 21,
    lit: 4,
    memories: 30,
    moods: [0.7, 0.3, 0.3],
    mood: 'joy',
    traits: [{ zh: '夜猫子', en: 'Night owl' }],
    moment: { zh: '凌晨两点，他说顺路。', en: 'At two in the morning he said it was on his way.' },
    milestones: [
      [
        'first_chat',
        21,
        { zh: '巷口', en: 'The corner of the lane' },
        { zh: '他说：小点声。', en: 'He said: keep it down.' },
      ],
    ],
  },
  2003: {
    days: 9,
    lit: 3,
    memories: 6,
    moods: [0.2, 0.3, 0.6],
    mood: 'trust',
    traits: [{ zh: '手稳', en: 'Steady hands' }],
    moment: { zh: '你学会了磨墨。', en: 'You learned to grind ink.' },
    milestones: [],
  },
  2004: {
    days: 3,
    lit: 1,
    memories: 0,
    moods: [0.5, 0.1, 0.1],
    mood: 'joy',
    traits: [],
    milestones: [],
  },
}

const noGrowth: Growth = {
  days: 0,
  lit: 0,
  memories: 0,
  moods: [0, 0, 0],
  mood: '',
  traits: [],
  milestones: [],
}

const growthOf = (call: Call): Growth => samples[ownAgent(call, call.query.agentId).agentId] ?? noGrowth

const allMoods = ['joy', 'calm', 'trust', 'longing']

/** Each doll has a mood every few days since the first talk, and its milestones on their days. */
function calendarDays(call: Call) {
  const days: Record<string, { snapshots: MoodSnapshot[]; milestones: WithLines<CalendarMilestone>[] }> = {}
  const dayOf = (daysAgo: number) => (days[dayFromNow(-daysAgo)] ??= { snapshots: [], milestones: [] })
  agentsOf(call).forEach(({ agentId, agentName: doll }, index) => {
    const growth = samples[agentId] ?? noGrowth
    for (let daysAgo = index; daysAgo < growth.days; daysAgo += 4 + index)
      dayOf(daysAgo).snapshots.push({
        agentId,
        doll,
        dominant_emotion: daysAgo === index ? growth.mood : allMoods[(daysAgo % 7) % 4],
        memory_count: 1 + ((daysAgo + 2) % 5),
      })
    for (const [category, daysAgo, title, content] of growth.milestones)
      dayOf(daysAgo).milestones.push({ agentId, doll, category, title, content })
  })
  return days
}

export function growth(service: Service) {
  service.on('GET /growth/summary', call => {
    const { days, mood, traits, moment, milestones } = growthOf(call)
    return {
      companion_days: days,
      summary: {
        relationship_profile: {
          dominant_mood: mood,
          user_traits: traits,
          growth_moment: moment,
          relationship_since: dayFromNow(-days),
        },
        milestones: milestones.map(([category, daysAgo, title, content]) => ({
          category,
          date: dayFromNow(-daysAgo),
          title,
          content,
        })),
      },
    }
  })
  service.on('GET /growth/badge', call => {
    const { days, lit } = growthOf(call)
    return { total_count: 8, lit_count: lit, is_max_level: lit === 8, days_together: days }
  })
  service.on('GET /growth/timeline', call => {
    const { days, moods } = growthOf(call)
    const wave = (share: number, index: number) => +(share * (1 + Math.sin(index * 1.7) / 4)).toFixed(2)
    return {
      points: Array.from({ length: Math.min(days, 30) }, (_, index) => ({
        date: dayFromNow(index - Math.min(days, 30)),
        baseline: {
          joy: wave(moods[0], index),
          calm: wave(moods[1], index + 1),
          trust: wave(moods[2], index + 2),
        },
      })),
    }
  })
  service.on('GET /growth/engrams', call => {
    const { memories, days } = growthOf(call)
    return {
      engrams: sampleEngrams(String(call.query.agentId), memories, days).slice(
        0,
        Number(call.query.limit) || 9,
      ),
    }
  })
  service.on('GET /growth/calendar/all', call => ({ days: calendarDays(call) }))
  // The app has default names; the service overrides single ones.
  service.on('GET /growth/stage-names', () => ({ 'zh-CN': { typeCalmHeart: '静水流深' } }))
}
