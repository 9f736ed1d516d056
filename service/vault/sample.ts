/*
 * Builds the sample contents of a vault: items, categories and a watchlist. Small helpers each
 * return a fragment of an item, such as a purchase or a sale, and the rows spread these together
 * with their own details. `sampleVault` then numbers the rows and turns them into items. Dates are
 * offsets from the current day and are worked out on each call, so the sample keeps its age
 * however long the process runs. The helpers take yuan and store fen.
 */
import type { MakeupRecord, VaultStatus } from '../../src/api/modules/vault'
import { dayFromNow } from '../dates'
import { samplePhoto as photo } from './pictures'
import type { StoredItem, Vault } from './store'

/**
 * The same day with slashes, 2026/07/01 instead of 2026-07-01. Delivery and making dates use this
 * form, while purchase and sale dates keep the dashes.
 */
const slashDay = (days: number) => dayFromNow(days).replaceAll('-', '/')
/**
 * The ids of the three dolls, which other rows name in `dollIds`. They are not assigned from here:
 * they hold only because the dolls are the first three rows and ids count up from `yuejian`. A row
 * inserted before them would attach the clothes and wigs to the wrong items.
 */
const [yuejian, songyan, fei] = [8001, 8002, 8003]

/** The purchase, so many days ago, paid in full. */
const bought = (daysAgo: number, yuan: number, payMethod = '淘宝') => ({
  buyDate: dayFromNow(-daysAgo),
  payMethod,
  fullFen: Math.round(yuan * 100),
  fullPaid: true,
})

/** The deposit is paid; the balance is due in so many days. */
const owing = (days: number, deposit: number, balance: number) => ({
  buyDate: dayFromNow(days - 90),
  payMethod: '微信',
  etaDate: slashDay(days),
  depositFen: deposit * 100,
  depositPaid: true,
  balanceFen: balance * 100,
})

/**
 * An order that is due in `days` days and was placed 120 days before that: with 38 it was ordered
 * 82 days ago. The workshop is stored twice, as the item's maker and within the order. Amounts are
 * whole yuan, so 1200 becomes 120000 fen.
 */
const making = (days: number, type: string, workshop: string, deposit: number, balance: number) => ({
  maker: workshop,
  making: {
    type,
    workshop,
    step: 1,
    orderDate: slashDay(days - 120),
    etaDate: slashDay(days),
    depositFen: deposit * 100,
    balanceFen: balance * 100,
  },
})

/**
 * `finishesIn` counts days from today and is negative for finished work. It also settles the
 * balance: -46 makes `balancePaid` true, 12 leaves it false. The amounts are fixed defaults in
 * fen, 200 yuan deposit and 480 yuan balance. `more` comes last, so it can replace any of them as
 * well as add an album or an end date.
 */
const makeup = (id: number, artist: string, finishesIn: number, more: MakeupRecord): MakeupRecord => ({
  id,
  artist,
  fromDate: slashDay(finishesIn),
  duration: 30,
  depositFen: 20000,
  balanceFen: 48000,
  balancePaid: finishesIn < 0,
  shippingFen: 3600,
  ...more,
})

/**
 * Meant to be spread after `bought`, so that a sold item keeps its purchase next to the sale.
 * Shipping and fee are fixed at 18 and 6 yuan. The price is not rounded, so pass whole yuan.
 */
const sale = (daysAgo: number, platform: string, buyer: string, yuan: number) => ({
  sell: { date: dayFromNow(-daysAgo), platform, buyer, priceFen: yuan * 100, shippingFen: 1800, feeFen: 600 },
})

/**
 * A tuple keeps the table compact. The last element is spread over the finished item, so a key in
 * it would override the name, status or pictures given before it.
 */
type Row = [name: string, category: string, status: VaultStatus, images: string[], more: Partial<StoredItem>]

// prettier-ignore
const rows = (): Row[] => [
  ['月见', '娃娃', 'own', ['dolls/yuejian-avatar.svg', photo('head', '7f9c8a'), photo('dress', 'd9c7a4')], {
    ...bought(410, 4280), shippingFen: 4500, shippingPaid: true, maker: '拾光人形', agentId: '2001',
    tags: { 头模: '望舒', 肤色: '普肌', 尺寸: '1/3' }, note: '第一只娃。左手小指有一道很浅的划痕。',
    makeup: [
      makeup(1, '青栀', -380, { toDate: slashDay(-70), album: [photo('head', '8a6f91')] }),
      makeup(2, '阿梧', -46, { current: true, album: [photo('head', '7f9c8a'), photo('eyes', '7f9c8a')] }),
    ] }],
  ['松烟', '娃娃', 'own', ['dolls/songyan-avatar.svg'], { ...bought(260, 5160, '转账'), maker: '山海造物', tags: { 头模: '砚', 肤色: '白肌' } }],
  ['绯', '娃娃', 'make', ['dolls/fei-avatar.svg'], making(38, '团做', '星月工坊', 1200, 2400)],
  ['冬夜礼裙', '娃衣', 'tail', [photo('dress', '3f4a72'), photo('dress', '5b6a9a')], { ...owing(2, 200, 620), maker: '蔷薇裁缝铺', dollIds: [yuejian] }],
  ['琥珀玻璃眼 14mm', '眼珠', 'make', [photo('eyes', 'c98f3c')], { ...making(16, '代工', '琉光', 120, 260), dollIds: [songyan] }],
  ['雪见素体 1/3', '娃体', 'own', [photo('body', 'f8e9dc')], { ...bought(400, 2380), maker: '拾光人形', dollIds: [yuejian], tags: { 肤色: '普肌' } }],
  ['奶茶色长卷', '头发', 'own', [photo('wig', 'b8926c')], { ...bought(320, 168), maker: '三千丝', dollIds: [yuejian, fei] }],
  ['望舒 · 眠眼', '娃头', 'post', [photo('head', '6e93b8')], { ...bought(150, 980), shippingFen: 2300, etaDate: slashDay(-3), maker: '拾光人形' }],
  ['酒红丝绒斗篷', '娃衣', 'ship', [photo('dress', '8c3b4a')], { ...bought(9, 389.5), maker: '旧梦洋装', dollIds: [fei] }],
  ['系带小皮靴', '鞋袜', 'own', [photo('shoes', '7a5238')], { ...bought(120, 138), dollIds: [yuejian] }],
  ['墨色高马尾', '头发', 'own', [photo('wig', '34323c')], { ...bought(240, 210), maker: '三千丝', dollIds: [songyan] }],
  ['湖水绿树脂眼', '眼珠', 'own', [photo('eyes', '5f9c8f')], { ...bought(390, 96), dollIds: [yuejian] }],
  ['竹青圆领袍', '娃衣', 'own', [photo('dress', '6f8f76')], { ...bought(200, 560, '小红书'), maker: '云想衣坊', dollIds: [songyan] }],
  ['砚 · 开眼', '娃头', 'own', [photo('head', '5a4a42')], { ...bought(100, 860), dollIds: [songyan], makeup: [makeup(3, '白露', 12, { current: true })] }],
  ['樱粉茶会裙', '娃衣', 'tail', [photo('dress', 'dba3a8')], { ...owing(21, 150, 330), maker: '蔷薇裁缝铺', dollIds: [fei] }],
  ['复古旅行箱', '道具', 'own', [photo('trunk', 'a9744a')], bought(75, 228, '闲鱼')],
  ['银灰狼尾', '头发', 'make', [photo('wig', 'a9aeb8')], { ...making(45, '代工', '三千丝', 100, 180), dollIds: [songyan] }],
  ['烧肌少年体 1/4', '娃体', 'tail', [photo('body', 'd9b08c')], { ...owing(34, 500, 1180), maker: '山海造物' }],
  ['星夜石膏眼', '眼珠', 'ship', [photo('eyes', '5560a8')], { ...bought(4, 128), maker: '琉光' }],
  ['珍珠白礼鞋', '鞋袜', 'post', [photo('shoes', 'd8ccb8')], { ...bought(60, 158), shippingFen: 1200, etaDate: slashDay(13), dollIds: [fei] }],
  ['亚麻睡裙', '娃衣', 'own', [photo('dress', 'd9c7a4')], { ...bought(300, 119), dollIds: [yuejian] }],
  ['红棕公主切', '头发', 'own', [photo('wig', '8e4636')], { ...bought(50, 185), dollIds: [fei] }],
  ['可调节支架', '其他', 'own', [], bought(405, 45)],
  ['替换手组', '其他', 'own', [], { ...bought(180, 260), maker: '拾光人形', dollIds: [yuejian] }],
  ['雾蓝娃包', '道具', 'own', [photo('trunk', '7d93a8')], bought(215, 299)],
  ['紫藤玻璃眼', '眼珠', 'unsold', [photo('eyes', '9a7cc0')], { ...bought(280, 220), note: '尺寸买大了，全新未上头。' }],
  ['鹅黄背带裙', '娃衣', 'unsold', [photo('dress', 'dfbf68')], bought(340, 260)],
  ['浅金短发', '头发', 'sold', [photo('wig', 'dcc08a')], { ...bought(360, 150), ...sale(40, '闲鱼', '小花', 120) }],
  ['初代素体 1/4', '娃体', 'sold', [photo('body', 'f3dfd2')], { ...bought(420, 1500), ...sale(95, 'QQ群', '团子', 1380) }],
  ['黑色马丁靴', '鞋袜', 'sold', [photo('shoes', '37343a')], { ...bought(230, 168), ...sale(12, '小红书', '', 140) }],
]

/**
 * Leaves out `lastId`, which the caller has to supply. Ids follow the position in the table: the
 * first row gets 8001 and the thirtieth 8030. Categories start at 8101 and the watchlist at 8201,
 * so the table can grow to a hundred rows before its ids run into those of the categories. New
 * rows belong at the end, because inserting one shifts every id after it. Each call builds fresh
 * objects, so changing one result does not affect the next.
 */
export const sampleVault = (): Omit<Vault, 'lastId'> => ({
  items: rows().map(([name, category, status, images, more], index) => ({
    id: yuejian + index,
    name,
    category,
    status,
    images,
    ...more,
  })),
  categories: [
    { id: 8101, name: '鞋袜', color: '#C08A5A' },
    { id: 8102, name: '道具', color: '#7FA391' },
  ],
  // prettier-ignore
  watchlist: [
    { id: 8201, name: '薄巧娃衣', kind: '蹲娃衣', state: '蹲蹲', priority: '很想要', image: photo('dress', '86b5a5'), channel: '微店', channelLink: 'shop.example/mint', expectDate: `${dayFromNow(3)} 20:00:00` },
    { id: 8202, name: '青栀的春季妆位', kind: '蹲妆', state: '蹲蹲', priority: '一般', channel: 'QQ群', expectTime: '三月左右' },
    { id: 8203, name: '月白编发', kind: '蹲毛', state: '抢到了', priority: '很想要', image: photo('wig', 'd9d6d2'), channel: '淘宝', expectDate: `${dayFromNow(-2)} 12:00:00` },
    { id: 8204, name: '限定黄铜提灯', kind: '其他', state: '没抢到', priority: '路人', channel: '小红书' },
  ],
  covers: {},
})
