import type { Id } from '../../src/api/call'
import type { EntryRecord, PlanRecord } from '../../src/api/modules/catalogue'
import { goodsCategories, type StoredGoods } from '../catalogue/goods'
import { sampleUpdates } from '../catalogue/plans'
import {
  catalogueOf,
  findGoods,
  findPlan,
  goodsWatchesOf,
  submissionsOf,
  type Submission,
} from '../catalogue/store'
import { lineFor } from '../language'
import { pageOf } from '../paging'
import { Refusal, type Service } from '../service'
import type { UserScope } from '../state'
import { vaultOf } from '../vault/store'
import { commentsOn } from '../world/comments'

const reviewDelay = 60_000

const mentions = (keyword: string, ...texts: (string | undefined)[]) =>
  texts.join('\n').toLowerCase().includes(keyword.toLowerCase())

/** What a list sends of every entry. */
const toCard = (call: UserScope, type: 'PLAN' | 'ITEM', { id, name, coverUrl }: EntryRecord) => ({
  id,
  name,
  coverUrl,
  commentCount: commentsOn(call, type, id).length,
})

/** The staff decide a minute after the submission. */
function submit(
  call: UserScope,
  kind: 'plans' | 'goods',
  record: Omit<Submission, 'id'>,
  decide: (id: Id) => Pick<Submission, 'status' | 'reviewRemark'>,
) {
  const id = ++catalogueOf(call).lastId
  const review = { dueAt: Date.now() + reviewDelay, decide: () => decide(id) }
  submissionsOf(call)[kind].unshift({ ...record, id, status: 'PENDING', review })
}

function reviewed(submissions: Submission[]) {
  for (const submission of submissions)
    if (submission.review && submission.review.dueAt <= Date.now())
      Object.assign(submission, submission.review.decide(), { review: undefined })
  return submissions.map(submission => ({ ...submission, review: undefined }))
}

function plans(service: Service) {
  const newestFirst = (one: PlanRecord, other: PlanRecord) =>
    (other.releaseMonth ?? '').localeCompare(one.releaseMonth ?? '')

  service.onPublic('POST /bjd/plans', call => {
    const { keyword, scale, sort } = call.body
    const found = catalogueOf(call).plans.filter(
      plan =>
        (!scale || plan.scale === scale) && mentions(keyword, plan.name, plan.series, plan.planner?.name),
    )
    const { total, list } = pageOf(sort === 'LATEST' ? found.sort(newestFirst) : found, call.body)
    return { total, list: list.map(plan => ({ ...toCard(call, 'PLAN', plan), scale: plan.scale })) }
  })
  service.onPublic('GET /bjd/plans/scales', call => [
    ...new Set(catalogueOf(call).plans.flatMap(({ scale }) => scale || [])),
  ])
  service.onPublic('GET /bjd/plans/detail/{planId}', call => findPlan(call, call.params.planId))
  service.onPublic('GET /bjd/plans/{planId}/updates', call =>
    pageOf(sampleUpdates(Number(findPlan(call, call.params.planId).id)), call.query),
  )
  service.on('POST /bjd/plans/feedback', ({ body }) => {
    if (!body.targetId || !body.content.trim())
      throw new Refusal(400, { zh: '请先描述哪里有误', en: "Please describe what's wrong" })
  })

  service.on('GET /bjd/plans/submission/mine', call => reviewed(submissionsOf(call).plans))
  service.on('POST /bjd/plans/submission', call => {
    const { plannerName, plannerXhsUrl, plannerTaobaoUrl, sourceUrl, remark, ...plan } = call.body
    if (!plan.name.trim())
      throw new Refusal(400, { zh: '企划名称不能为空', en: 'Please enter the plan name' })
    submit(call, 'plans', { name: plan.name }, id => {
      if (!sourceUrl)
        return {
          status: 'REJECTED',
          reviewRemark: { zh: '缺少资料来源，暂时无法核对', en: 'We cannot check it without a source link' },
        }
      const planner = plannerName
        ? { id, name: plannerName, xhsUrl: plannerXhsUrl, taobaoUrl: plannerTaobaoUrl }
        : null
      const published = { ...plan, contact: undefined, id, planner, description: remark }
      catalogueOf(call).plans.unshift(published)
      return { status: 'ADOPTED' }
    })
  })
}

/** Removing the entry from the vault's watch list ends the watch. */
const isWatching = (call: UserScope, item: StoredGoods) =>
  !!call.user && vaultOf(call).watchlist.some(({ id }) => id === goodsWatchesOf(call).get(item.id))

function goods(service: Service) {
  const sortKeys = {
    DEFAULT: () => 0,
    LATEST: (item: StoredGoods) => -Number(item.id),
    PRICE_ASC: (item: StoredGoods) => Number(item.priceMin ?? Number.MAX_SAFE_INTEGER),
  }

  service.onPublic('POST /bjd/items', call => {
    const { keyword, category, scale, sort } = call.body
    const found = catalogueOf(call)
      .goods.filter(
        item => (!category || item.category === category) && (!scale || item.scales?.includes(scale)),
      )
      .filter(item => mentions(keyword, item.name, item.maker, lineFor(call, item.categoryLabel)))
      .sort((one, other) => sortKeys[sort](one) - sortKeys[sort](other))
    const { total, list } = pageOf(found, call.body)
    const cards = list.map(item => {
      const { categoryLabel, maker, scales, priceMin } = item
      return { ...toCard(call, 'ITEM', item), categoryLabel, maker, scales, priceMin }
    })
    return { total, list: cards }
  })
  service.onPublic('GET /bjd/items/categories', () => goodsCategories)
  service.onPublic('GET /bjd/items/scales', call => [
    ...new Set(catalogueOf(call).goods.flatMap(({ scales = [] }) => scales)),
  ])
  service.onPublic('GET /bjd/items/detail/{itemId}', call => {
    const item = findGoods(call, call.params.itemId)
    return { ...item, watching: isWatching(call, item) }
  })
  service.on('POST /bjd/items/{itemId}/favorite', call => {
    const item = findGoods(call, call.params.itemId)
    if (!call.body.on || isWatching(call, item)) return
    const id = ++vaultOf(call).lastId
    goodsWatchesOf(call).set(item.id, id)
    vaultOf(call).watchlist.unshift({
      id,
      name: item.name,
      kind: { WIG: '蹲毛', CLOTHES: '蹲娃衣' }[item.category ?? ''] ?? '其他',
      image: item.coverUrl,
      channel: item.maker,
      channelLink: item.sourceUrl,
    })
  })

  service.on('GET /bjd/items/submission/mine', call => reviewed(submissionsOf(call).goods))
  service.on('POST /bjd/items/submission', call => {
    const { name, category, sourceLinks, images, remark } = call.body
    if (!sourceLinks.length)
      throw new Refusal(400, { zh: '至少贴一条来源链接', en: 'Add at least one source link' })
    submit(call, 'goods', { name, sourceLinks }, id => {
      if (/^\[.+ #\w+\]/.test(remark))
        return {
          status: 'ADOPTED',
          reviewRemark: { zh: '已核对，谢谢指正', en: 'Checked, thanks for the correction' },
        }
      if (!name)
        return {
          status: 'REJECTED',
          reviewRemark: { zh: '链接里没有找到这件娃物', en: 'We could not find this item at the link' },
        }
      const categoryLabel = goodsCategories.find(({ code }) => code === category)?.label
      catalogueOf(call).goods.unshift({
        id,
        name,
        category,
        categoryLabel,
        coverUrl: images[0],
        images,
        description: remark,
        sourceUrl: sourceLinks[0].url,
      })
      return { status: 'ADOPTED' }
    })
  })
}

export function catalogue(service: Service) {
  plans(service)
  goods(service)
}
