import type { Id } from '../../src/api/call'
import type { EntrySubmissionRecord } from '../../src/api/modules/catalogue'
import type { Stored } from '../language'
import { byId } from '../records'
import { sampleUserId, slice, userSlice, type State } from '../state'
import { addFloors, commentsOf, type SampleLine } from '../world/comments'
import { sampleGoods } from './goods'
import { samplePlans } from './plans'

const sampleFloors: SampleLine[][] = [
  [['青柠', '这个配色太温柔了，先蹲一个。']],
  [
    ['小满', '有人收到实物了吗？色差大不大？'],
    ['Mori', '几乎没有，比图上还细一点。'],
  ],
  [['阿迟', '等了三个月，值得。']],
]

/** Plans and goods in their default order. */
export const catalogueOf = slice(state => {
  const store = { plans: samplePlans(), goods: sampleGoods(), lastId: 6500 }
  for (const [targetType, entries] of [
    ['PLAN', store.plans],
    ['ITEM', store.goods],
  ] as const)
    entries.forEach(({ id }, n) =>
      addFloors(commentsOf({ state }), { targetType, targetId: String(id) }, sampleFloors.slice(n % 5)),
    )
  return store
})

export const findPlan = (scope: { state: State }, id: string) =>
  byId(catalogueOf(scope).plans, id, { zh: '企划不存在', en: 'This plan does not exist' })
export const findGoods = (scope: { state: State }, id: string) =>
  byId(catalogueOf(scope).goods, id, { zh: '娃物不存在', en: 'This item does not exist' })

export interface Submission extends Stored<EntrySubmissionRecord, 'reviewRemark'> {
  /** Decides a pending submission once it is due. */
  review?: { dueAt: number; decide: () => Pick<Submission, 'status' | 'reviewRemark'> }
}

/** The user's submissions, the newest first. */
export const submissionsOf = userSlice<Record<'plans' | 'goods', Submission[]>>(user =>
  user.id === sampleUserId
    ? {
        plans: [
          {
            id: 6402,
            name: '雾港信使',
            status: 'ADOPTED',
            reviewRemark: { zh: '已收录，谢谢补充', en: 'Added to the catalog, thank you' },
          },
          {
            id: 6401,
            name: '月下书房 二期',
            status: 'REJECTED',
            reviewRemark: {
              zh: '企划方还没有正式公开，公开后欢迎再来',
              en: 'The planner has not announced it yet. Please try again later',
            },
          },
        ],
        goods: [
          { id: 6403, status: 'ADOPTED', sourceLinks: [{ url: 'https://shop.example.net/item/6002' }] },
        ],
      }
    : { plans: [], goods: [] },
)

/** The id of the vault's watch list entry, by the id of the watched goods. */
export const goodsWatchesOf = userSlice(() => new Map<Id, Id>())
