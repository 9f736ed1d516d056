import type { Id } from '../../src/api/call'
import type { HolidayOverrides, NoteDraft, TaskDraft, WacalShowDetail } from '../../src/api/modules/wacal'
import { dayFromNow } from '../dates'
import { sampleUserId, slice, userSlice } from '../state'
import { samplePhoto } from '../vault/pictures'

export interface Show extends Omit<WacalShowDetail, 'liked' | 'multiDay'> {
  id: Id
  title: string
  showDate: string
}

export interface Task extends TaskDraft {
  id: Id
  doneDate?: string
}

export interface Calendar {
  notes: (NoteDraft & { id: Id })[]
  tasks: Task[]
  likedShowIds: Id[]
  lastId: number
}

// prettier-ignore
const sampleShows = (): Show[] => [
  {
    id: 9001, title: '冬日娃展', showDate: dayFromNow(1), endDate: dayFromNow(2),
    city: '上海', address: '徐汇区龙腾大道 88 号 A 馆', latitude: 31.1685, longitude: 121.4627,
    link: 'show.example/winter', coverUrl: samplePhoto('dress', 'c26fa0'),
    exhibitors: [
      { id: 1, name: '拾光人形', booth: 'A12', link: 'shop.example/shiguang', logoUrl: samplePhoto('head', '6e93b8') },
      { id: 2, name: '薄巧衣橱', booth: 'B03', link: 'shop.example/mint', logoUrl: samplePhoto('dress', '86b5a5') },
      { id: 3, name: '青栀妆屋', booth: 'C21' },
    ],
  },
  {
    id: 9002, title: '人形茶会', showDate: dayFromNow(6),
    city: '北京', address: '朝阳区酒仙桥路 6 号', latitude: 39.9789, longitude: 116.4951, coverUrl: samplePhoto('trunk', '8a6a36'),
  },
  { id: 9003, title: '锦官娃市', showDate: dayFromNow(16), city: '成都', address: '成华区建设南支路 9 号' },
  { id: 9004, title: '春日人形祭', showDate: dayFromNow(58), city: '广州', link: 'show.example/spring' },
  { id: 9005, title: '湖畔小娃聚', showDate: dayFromNow(-13), city: '杭州', address: '西湖区南山路 20 号' },
]

function sampleHolidays(): HolidayOverrides {
  const thisYear = new Date().getFullYear()
  return Object.fromEntries(
    [thisYear, thisYear + 1].flatMap(year => [
      ...['01-02', '05-02', '05-03'].map(day => [`${year}-${day}`, { rest: true }]),
      ...[2, 3, 4, 5, 6, 7].map(day => [`${year}-10-0${day}`, { rest: true, name: '国庆假期' }]),
      [`${year}-10-10`, { work: true }],
    ]),
  )
}

/** What the operator publishes for everybody. */
export const announcementsOf = slice(() => ({ shows: sampleShows(), holidays: sampleHolidays() }))

const sampleCalendar = (): Omit<Calendar, 'lastId'> => ({
  notes: [
    { id: 9101, date: dayFromNow(0), content: '给月见换上了冬装，围巾有点长。', dollId: 8001 },
    { id: 9102, date: dayFromNow(-5), content: '整理了眼珠收纳盒。' },
  ],
  tasks: [
    { id: 9201, date: dayFromNow(3), content: '给月见改裙摆' },
    { id: 9202, date: dayFromNow(-2), content: '约雪景外拍' },
    { id: 9203, date: dayFromNow(-9), content: '给假发做护理', doneDate: dayFromNow(-8) },
  ],
  likedShowIds: [9002],
})

export const calendarOf = userSlice<Calendar>(user => ({
  ...(user.id === sampleUserId ? sampleCalendar() : { notes: [], tasks: [], likedShowIds: [] }),
  lastId: 9500,
}))
