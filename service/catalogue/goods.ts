import type { GoodsItemRecord } from '../../src/api/modules/catalogue'
import type { Line, Stored } from '../language'
import { pick } from '../records'
import { samplePhoto, type Subject } from '../vault/pictures'
import { portraitPath } from '../world/portrait'

interface Shelf {
  code: string
  label: Line
  subject: Subject
  craft: string
  material: string
  price: number
  names: string
}

const shelves: Shelf[] = [
  {
    code: 'WIG',
    label: { zh: '假发', en: 'Wig' },
    subject: 'wig',
    craft: '手钩',
    material: '马海毛',
    price: 89,
    names: '长卷发 公主切 微卷中分',
  },
  {
    code: 'EYES',
    label: { zh: '眼珠', en: 'Eyes' },
    subject: 'eyes',
    craft: '手绘虹膜',
    material: '树脂',
    price: 45.5,
    names: '星屑眼 追视眼 琉璃眼',
  },
  {
    code: 'CLOTHES',
    label: { zh: '娃衣', en: 'Outfit' },
    subject: 'dress',
    craft: '手缝',
    material: '棉麻',
    price: 168,
    names: '茶会小礼裙 泡泡袖洋装 冬夜长裙',
  },
  {
    code: 'SHOES',
    label: { zh: '娃鞋', en: 'Shoes' },
    subject: 'shoes',
    craft: '手工楦型',
    material: '羊皮',
    price: 72,
    names: '系带短靴 雨天长靴 骑士靴',
  },
  {
    code: 'PROPS',
    label: { zh: '道具', en: 'Props' },
    subject: 'trunk',
    craft: '做旧',
    material: '椴木',
    price: 56,
    names: '旅行皮箱 外出娃包 首饰匣',
  },
]

export const goodsCategories = shelves.map(({ code, label }) => ({ code, label }))

const colours = [
  ['亚麻', 'c2a072'],
  ['雾蓝', '6f8fb8'],
  ['酒红', '8c3b4a'],
  ['苔绿', '5b7a56'],
  ['焦糖', 'a8703c'],
  ['藤紫', '8a76b4'],
  ['樱粉', 'd9939f'],
  ['鸦青', '3a4258'],
]
const makers = ['绒线街三号', '小满的针线盒', '琉光眼社', '半寸鞋铺', '木与铜', '拾穗手作']
const fits = [['6分', '4分'], ['3分'], ['8分', '6分'], ['12分'], ['4分', '3分', '叔体'], ['6分']]

export type StoredGoods = Stored<GoodsItemRecord, 'categoryLabel'>

export const sampleGoods = (): StoredGoods[] =>
  Array.from({ length: 45 }, (_, n) => {
    const { code, label, subject, craft, material, price, names } = pick(shelves, n)
    const [colour, hex] = pick(colours, n)
    const id = 6001 + n
    const priceMin = price + 3 * ((n * 7) % 20)
    const shop = {
      platform: 'TAOBAO',
      platformLabel: '淘宝',
      url: `shop.example.net/item/${id}`,
      price: priceMin,
    }
    const note = { platform: 'XHS', platformLabel: '小红书', url: `https://notes.example.com/goods/${id}` }
    const showcases = Array.from({ length: 4 - (n % 5) }, (_, index) => ({
      id: id * 10 + index,
      imageUrl: portraitPath(300 + n + index * 5, 'cover'),
      caption: pick(['刚到就换上了', '自然光，无滤镜', '', '带去娃展的一身'], index),
    }))
    return {
      id,
      name: `${pick(names.split(' '), Math.floor(n / 5))} · ${colour}`,
      category: code,
      categoryLabel: label,
      craft,
      material,
      scales: pick(fits, n),
      headSize: code === 'WIG' ? pick(['15–17cm', '18–19cm', '22–23cm'], n) : '',
      colorCode: `${colour} ${String(n + 1).padStart(2, '0')}`,
      tags: [pick(['日常', '复古', '学院'], n), pick(['现货', '少量掉落'], n)],
      description: `${material}，${craft}。小批量制作，颜色以实物为准；深色部分请避免长时间接触素体。`,
      maker: pick(makers, n),
      coverUrl: samplePhoto(subject, hex, pick(['tall', 'square', 'tall'] as const, n)),
      images: [1, 2].map(step => samplePhoto(subject, pick(colours, n + step)[1], 'tall')),
      ...(n % 11 !== 10 && {
        priceMin,
        priceMax: priceMin + (n % 2 ? 0 : 30),
        priceLow30: priceMin - (n % 3 ? 0 : 10),
      }),
      channels: pick([[note, shop], [shop], [note], [{ ...note, url: '' }, shop]], n),
      showcases,
      showcaseTotal: showcases.length,
      sourceUrl: note.url,
    }
  })
