import {
  Brush,
  createLucideIcon,
  Eye,
  EyeClosed,
  Gem,
  PersonStanding,
  Shirt,
  Sparkles,
} from 'lucide-vue-next'
import type { Component } from 'vue'
import { headCategory, makeupCategory, outfitCategory } from './parts/part'

const draw = (name: string, d: string) => createLucideIcon(name, [['path', { d, key: name }]])
const face = 'M12 3a8 9 0 0 0 0 18 8 9 0 0 0 0-18'

const head = draw(
  'head',
  `${face}M4.3 10C8 9.6 11 8 12 5.5 13 8 16 9.6 19.7 10M9 13v.6M15 13v.6M10.5 17q1.5 1 3 0`,
)
const eyes = draw('eyes', 'M4 6.5q8-4.5 16 0M3 15q9-10 18 0-9 9-18 0M12 12.3a2.4 2.4 0 1 0 .01 0')
const frontHair = draw('hair-front', 'M4 19v-8a8 8 0 0 1 16 0v8l-3-7H7zM10 12l.5-4M14 12l-.5-4')
const backHair = draw(
  'hair-back',
  'M3.5 21Q5 16 5 10a7 7 0 0 1 14 0q0 6 1.5 11zM9.5 11q0 6-1 10M14.5 11q0 6 1 10',
)
const hairstyle = draw(
  'hairstyle',
  'M9 21H3.5Q5 16 5 10a7 7 0 0 1 14 0q0 6 1.5 11H15M12 7q-1 3-4 4v2a4 4.5 0 0 0 8 0v-2q-3-1-4-4',
)
const skirt = draw('skirt', 'M8 4h8v3l5 11q-9 4-18 0L8 7zM8 7h8M10.5 11 9 19.5M13.5 11l1.5 8.5')
const pants = draw('pants', 'M7 3h10l2 18h-5l-2-11-2 11H5zM6.7 6h10.6')
const shoes = draw('shoes', 'M3 8q4 5 9 4l6 1.5q3 1 3 4.5H10l-3-1v1H3zM8 11.7 11 8.5l2.5 3.8')
const socks = draw('socks', 'M10 3h8v11l-7 6.2a3.5 3.5 0 0 1-5-5L10 11.5zM10 6.5h8')
const brows = draw('brows', 'M3 15q4-6 12-6 4 0 6 5-4-2.5-7-2-6 .5-11 3')
const lips = draw('lips', 'M2.5 12Q9 5 12 8.5 15 5 21.5 12q-4 5.5-9.5 5.5T2.5 12q9.5 2 19 0')
const blush = draw('blush', `${face}M7 15l1-2M9.2 15l1-2M13.8 15l1-2M16 15l1-2`)
const mole = draw('mole', `${face}M15 14a.7.7 0 1 0 .01 0`)
const scar = draw('scar', 'M5 19 19 5M6.5 13.5l4 4M10 10l4 4M13.5 6.5l4 4')

export const categoryIcons: Record<string, Component> = {
  [headCategory]: head,
  [outfitCategory]: Shirt,
  [makeupCategory]: Brush,
}

/** The first match wins. */
const tabIcons: [keywords: RegExp, icon: Component][] = [
  [/开眼|睁眼/, Eye],
  [/眠眼|闭眼/, EyeClosed],
  [/眉眼|眼睛|眼球/, eyes],
  [/前发|刘海/, frontHair],
  [/后发/, backHair],
  [/发型|头发/, hairstyle],
  [/素头|素体|身体/, PersonStanding],
  [/连衣裙|裙子|半裙/, skirt],
  [/裤子|长裤|短裤/, pants],
  [/鞋/, shoes],
  [/袜/, socks],
  [/衣服|上衣|服装/, Shirt],
  [/眉/, brows],
  [/唇妆|口红|嘴/, lips],
  [/腮红/, blush],
  [/痣/, mole],
  [/疤痕|伤疤/, scar],
  [/妆/, Brush],
  [/饰品|配饰|装扮/, Gem],
]

export const tabIcon = (name: string, category: string): Component =>
  tabIcons.find(([keywords]) => keywords.test(name))?.[1] ?? categoryIcons[category] ?? Sparkles
