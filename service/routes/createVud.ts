import { copyDraft, generateOrderId, ownDrafts, resolveParts, saveDraft, toRecord } from '../avatar/drafts'
import { byId } from '../records'
import { Refusal, type Service } from '../service'

/** Saved designs and their orders. */
export function createVud(service: Service) {
  service.on('GET /bjd/drafts', call => ({ list: ownDrafts(call).map(draft => toRecord(call, draft)) }))
  service.on('GET /bjd/drafts/{draftId}', call => toRecord(call, byId(ownDrafts(call), call.params.draftId)))
  service.on('POST /bjd/drafts', call => saveDraft(call, call.body))
  service.on('POST /bjd/drafts/copy/{shareCode}', call => copyDraft(call, call.params.shareCode))
  service.on('POST /bjd/drafts/copy/', () => {
    throw new Refusal(400, { zh: '请输入搭配码', en: 'Enter an outfit code' })
  })
  service.on('POST /bjd/order/generate/{draftId}', call => generateOrderId(call, call.params.draftId))
  service.on('GET /bjd/drafts_order/{draftId}', call => ({
    components: resolveParts(call, byId(ownDrafts(call), call.params.draftId).orderedComponents),
  }))
}
