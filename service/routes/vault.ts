import type { Id } from '../../src/api/call'
import type { VaultItemPayload, VaultItemRecord } from '../../src/api/modules/vault'
import { agentsOf } from '../agents'
import { daysUntil } from '../dates'
import { lineFor } from '../language'
import { byId, remove } from '../records'
import { Refusal, type Call, type Service } from '../service'
import { parseDescription } from '../vault/parse'
import { signPaths } from '../vault/sign'
import { vaultOf, type StoredItem } from '../vault/store'

const builtinCategories = ['娃娃', '娃头', '娃体', '头发', '眼珠', '娃衣', '其他']
const categoryOfWatchKind: Record<string, string> = { 蹲娃衣: '娃衣', 蹲妆: '娃头', 蹲毛: '头发' }

const itemOf = (call: Call) => byId(vaultOf(call).items, call.params.id)
const belongsTo = ({ dollIds = [] }: StoredItem, doll: StoredItem) =>
  dollIds.map(String).includes(String(doll.id))

const dollsOf = (call: Call) => vaultOf(call).items.filter(({ category }) => category === '娃娃')

function toRecord(call: Call, item: StoredItem, dolls = dollsOf(call)): VaultItemRecord {
  const { dollIds: _, ...fields } = item
  return {
    ...fields,
    coverImage: item.images?.[0],
    etaDays: daysUntil(item.etaDate),
    making: item.making && { ...item.making, etaDays: daysUntil(item.making.etaDate) },
    dolls: dolls.filter(doll => belongsTo(item, doll)).map(({ id, name }) => ({ id, name: name ?? '' })),
    agentName: agentsOf(call).find(({ agentId }) => agentId === item.agentId)?.agentName,
  }
}

function toListEntries(call: Call): VaultItemRecord[] {
  const dolls = dollsOf(call)
  return vaultOf(call).items.map(item => ({ ...toRecord(call, item, dolls), makeup: null, sell: null }))
}

function addItem(call: Call, item: Omit<StoredItem, 'id'>): Id {
  const id = ++vaultOf(call).lastId
  vaultOf(call).items.unshift({ ...item, id })
  return id
}

function accept(call: Call, payload: VaultItemPayload): Omit<StoredItem, 'id'> {
  if (!payload.name) throw new Refusal(400, { zh: '名称不能为空', en: 'Please enter a name' })
  const makeup = payload.makeup?.map(entry => ({ ...entry, id: entry.id ?? ++vaultOf(call).lastId }))
  return { ...payload, makeup }
}

function items(service: Service) {
  service.on('GET /vault/items', toListEntries)
  service.on('GET /vault/items/todo', call =>
    toListEntries(call)
      .filter(({ status }) => ['ship', 'make', 'post', 'tail'].includes(status))
      .map(entry => ({ ...entry, making: null })),
  )
  service.on('GET /vault/items/{id}', call => toRecord(call, itemOf(call)))
  service.on('POST /vault/items', call => addItem(call, accept(call, call.body)))
  service.on('PUT /vault/items/{id}', call => {
    const { items } = vaultOf(call)
    const old = itemOf(call)
    items[items.indexOf(old)] = { ...accept(call, call.body), id: old.id }
  })
  service.on('DELETE /vault/items/{id}', call => {
    remove(vaultOf(call).items, call.params.id)
    for (const entry of vaultOf(call).watchlist)
      if (String(entry.itemId) === call.params.id) Object.assign(entry, { instock: false, itemId: null })
  })
  service.on('POST /vault/items/{id}/copy', call => {
    const item = itemOf(call)
    const name = lineFor(call, { zh: `${item.name} 副本`, en: `${item.name} copy` })
    return addItem(call, { ...structuredClone(item), name })
  })
  service.on('PUT /vault/items/{id}/status', call => {
    const { status, etaDate } = call.body
    Object.assign(itemOf(call), { status, etaDate: etaDate.replaceAll('-', '/') })
    if (status === 'sold') itemOf(call).dollIds = []
  })
  service.on('PUT /vault/items/{id}/category', call => void (itemOf(call).category = call.body.category))
  service.on('GET /vault/dolls', call =>
    dollsOf(call).map(doll => ({
      id: doll.id,
      name: doll.name,
      headMold: doll.tags?.头模,
      skin: doll.tags?.肤色,
      avatarUrl: doll.images?.[0],
      agentId: doll.agentId,
      agentName: toRecord(call, doll).agentName,
      itemCount: vaultOf(call).items.filter(item => belongsTo(item, doll)).length,
    })),
  )
}

function categories(service: Service) {
  const itemsIn = (call: Call, name: string) => vaultOf(call).items.filter(item => item.category === name)
  function checkName(call: Call, name: string) {
    const others = vaultOf(call).categories.filter(({ id }) => String(id) !== call.params.id)
    if ([...builtinCategories, ...others.map(other => other.name)].includes(name))
      throw new Refusal(400, { zh: '该分类已存在', en: 'That category already exists' })
  }

  service.on('GET /vault/categories', call =>
    vaultOf(call).categories.map((category, sort) => ({
      ...category,
      sort,
      itemCount: itemsIn(call, category.name).length,
    })),
  )
  service.on('POST /vault/categories', call => {
    checkName(call, call.body.name)
    vaultOf(call).categories.push({ ...call.body, id: ++vaultOf(call).lastId })
  })
  service.on('PUT /vault/categories/{id}', call => {
    checkName(call, call.body.name)
    const category = byId(vaultOf(call).categories, call.params.id)
    for (const item of itemsIn(call, category.name)) item.category = call.body.name
    Object.assign(category, call.body)
  })
  service.on('DELETE /vault/categories/{id}', call => {
    const { categories } = vaultOf(call)
    for (const item of itemsIn(call, byId(categories, call.params.id).name)) item.category = '其他'
    remove(categories, call.params.id)
  })
}

function watchlist(service: Service) {
  const entryOf = (call: Call) => byId(vaultOf(call).watchlist, call.params.id)

  service.on('GET /vault/watchlist', call => vaultOf(call).watchlist)
  service.on(
    'GET /vault/watchlist/plan/{planId}',
    call => vaultOf(call).watchlist.find(({ planId }) => String(planId) === call.params.planId) ?? null,
  )
  service.on('POST /vault/watchlist', call => {
    const id = ++vaultOf(call).lastId
    vaultOf(call).watchlist.unshift({ ...call.body, id })
    return id
  })
  service.on('PUT /vault/watchlist/{id}', call => void Object.assign(entryOf(call), call.body))
  service.on('DELETE /vault/watchlist/{id}', call => remove(vaultOf(call).watchlist, call.params.id))
  service.on('POST /vault/watchlist/{id}/import', call => {
    const entry = entryOf(call)
    entry.instock = true
    return (entry.itemId ??= addItem(call, {
      name: entry.name,
      category: categoryOfWatchKind[entry.kind ?? ''] ?? '其他',
      status: 'ship',
      maker: entry.channel,
      images: entry.image ? [entry.image] : [],
    }))
  })
}

function pictures(service: Service) {
  service.on('POST /vault/image/sign', call => signPaths(call, call.body.paths))
  service.on('POST /vault/upload', ({ body }) => service.keepUpload(body.file, 'vault'))
  service.on('GET /vault/covers', call =>
    Object.entries(vaultOf(call).covers).map(([id, image]) => ({ dollItemId: Number(id), image })),
  )
  service.on('PUT /vault/cover', call => {
    const { dollItemId, image } = call.body
    if (image) vaultOf(call).covers[dollItemId] = image
    else delete vaultOf(call).covers[dollItemId]
  })
}

export function vault(service: Service) {
  for (const add of [items, categories, watchlist, pictures]) add(service)
  service.on('POST /vault/form/parse', ({ body }) => parseDescription(body.module, body.text))
  // Nothing here recognises speech: every recording says the same.
  service.on('POST /vault/form/transcribe', () => ({ text: '定金500已付，尾款1200未付' }))
}
