import type { User } from '../state'
import { portraitPath } from './portrait'

const people = [
  ['xiaoman', '小满'],
  ['mori', 'Mori'],
  ['qingning', '青柠'],
  ['baizhi', '白芷'],
  ['haru', 'はる'],
  ['luming', '鹿鸣工作室'],
  ['vera', 'Вера'],
  ['bantang', '半糖去冰'],
  ['sori', '소리'],
  ['shouyi', '在阁楼缝小裙子的手艺人'],
  ['13900139000', '13900139000'], // never chose a nickname, so the app must not show it
]

/** The other people of the world, with ids from 1003. They cannot sign in. */
export const samplePeople = (): User[] =>
  people.map(([username, nickname], index) => ({
    id: 1003 + index,
    username,
    nickname,
    avatar: nickname === username ? '' : portraitPath(100 + index * 7, 'avatar'),
    sex: index % 3 === 1 ? 1 : 2,
    mobile: '',
    email: '',
    password: '',
    superAdmin: 0,
    createDate: `2025-${String(index + 1).padStart(2, '0')}-12 20:00:00`,
  }))
