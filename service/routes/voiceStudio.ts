import { randomUUID } from 'node:crypto'
import type { Id } from '../../src/api/call'
import type { CloneDetail, MixPayload, VoiceSlot } from '../../src/api/modules/voice-studio'
import { speak, toMp3, type Timbre } from '../chat/voice'
import type { WithLines } from '../language'
import { pageOf } from '../paging'
import { voiceSlotCents } from '../payment/goods'
import { byId } from '../records'
import { Refusal, type Call, type Service } from '../service'
import {
  addSlot,
  designsOf,
  limitsOf,
  presetVoices,
  previewPath,
  previewsOf,
  savedVoicesOf,
  slotsOf,
  type Slot,
} from '../voices/slots'
import { clonedTimbre, designedTimbre, mixedTimbre } from '../voices/timbres'

/** A clone is in training for this many status requests. */
const trainingChecks = 2
/** A smaller file stands for audio that is too short, and its clone fails. */
const minCloneBytes = 4096

const ownSlot = (call: Call, id: Id = call.params.voiceId): Slot =>
  byId(slotsOf(call), id, { zh: '娃音不存在', en: 'This voice does not exist' })

function slotWithAttempts(call: Call, id: Id): Slot {
  const slot = ownSlot(call, id)
  if (slot.attempts < 1)
    throw new Refusal(400, { zh: '克隆娃音剩余次数不足', en: 'Insufficient cloning attempts' })
  return slot
}

function saveVoice(slot: Slot, timbre?: Timbre) {
  if (!timbre)
    throw new Refusal(400, {
      zh: '没有可保存的音色，请重新生成',
      en: 'There is no voice to save, please generate it again',
    })
  Object.assign(slot, { timbre, clone: undefined, attempts: slot.attempts - 1 })
}

const statusTexts = {
  1: { zh: '可以使用', en: 'Ready' },
  2: { zh: '音频太短，没有听清', en: 'The audio is too short to learn from' },
  3: { zh: '复刻中', en: 'Cloning' },
  7: { zh: '待保存', en: 'Not saved yet' },
}

function statusOf({ clone, timbre }: Slot) {
  if (!clone) return timbre ? 1 : 0
  if (clone.checks <= trainingChecks) return 3
  return clone.timbre ? 7 : 2
}

function toRecord(call: Call, slot: Slot): WithLines<VoiceSlot> {
  const status = statusOf(slot)
  return {
    id: slot.id,
    name: slot.name,
    createDate: slot.createDate,
    voiceStatus: status,
    voiceStatusMsg: status ? statusTexts[status] : undefined,
    previewUrl: slot.timbre && previewPath(call, slot.timbre),
    mixSlot: slot.mix ? 1 : 0,
    availableCnt: slot.attempts,
  }
}

function toDetail(call: Call, slot: Slot): WithLines<CloneDetail> {
  const { mix, clone } = slot
  const record = toRecord(call, slot)
  if (record.voiceStatus === 7) record.previewUrl = previewPath(call, clone!.timbre!)
  if (!mix) return record
  const weights = mix.timbreWeights.map(({ voiceId, weight }) => ({ voice_id: voiceId, weight }))
  return { ...mix, ...record, voiceMode: mix.mode, timbreWeights: JSON.stringify(weights) }
}

/** A voice's code differs from its id, as it does at a speech provider. */
const mixableVoices = (call: Call) =>
  [
    ...savedVoicesOf(call).filter(({ isMix }) => !isMix),
    ...presetVoices.filter(({ isPlusOnly }) => !isPlusOnly),
  ].map(({ id, name, timbre }) => ({ id, name, timbre, voiceId: `code-${id}` }))

function timbreOfMix(call: Call, mix: MixPayload): Timbre {
  const weights = mix.mode === 'single' ? [{ voiceId: mix.voiceId, weight: 100 }] : mix.timbreWeights
  const { mixVoices } = limitsOf(call)
  if (weights.length > mixVoices)
    throw new Refusal(400, { zh: `最多 ${mixVoices} 个音色`, en: `Up to ${mixVoices} voices` })
  if (weights.reduce((sum, { weight }) => sum + weight, 0) !== 100)
    throw new Refusal(400, { zh: '占比合计须为 100%', en: 'The shares must add up to 100%' })
  const parts = weights.map(({ voiceId, weight }) => {
    const voice = mixableVoices(call).find(voice => voice.voiceId === voiceId)
    if (!voice) throw new Refusal(400, { zh: '音色不存在', en: 'This voice does not exist' })
    return { timbre: voice.timbre, weight }
  })
  return mixedTimbre(parts, mix)
}

/** Voice slots, and the three ways to fill one. */
export function voiceStudio(service: Service) {
  service.on('GET /userVoice', call => {
    // Training goes on after the clone page has been left.
    for (const { clone } of slotsOf(call)) if (clone) clone.checks++
    return pageOf(
      slotsOf(call).map(slot => toRecord(call, slot)),
      call.query,
    )
  })
  service.on('GET /userVoice/price', () => voiceSlotCents.WAVEYOUN)
  service.on('POST /userVoice/name', call => void (ownSlot(call, call.body.id).name = call.body.name))

  // An audio element sends no headers, so the token comes in the query.
  service.onPublic('GET /oss/voice/stream', async ({ context, state }) => {
    const { objectPath, token } = context.req.query()
    if (!state.userOfToken(token)) return context.body(null, 401)
    const preview = previewsOf(service).get(objectPath)
    const file = preview
      ? { bytes: await toMp3(speak(preview.text, preview.timbre)), type: 'audio/mpeg' }
      : service.files.get(objectPath)
    return file ? context.body(file.bytes, 200, { 'Content-Type': file.type }) : context.body(null, 404)
  })

  service.on('POST /userVoice', async call => {
    const slot = slotWithAttempts(call, call.body.id)
    const audio = new Uint8Array(await call.body.file.arrayBuffer())
    slot.clone = { checks: 0, timbre: audio.length < minCloneBytes ? undefined : clonedTimbre(audio) }
  })
  service.on('GET /userVoice/clone/{voiceId}', call => {
    const slot = ownSlot(call)
    if (slot.clone) slot.clone.checks++
    return toDetail(call, slot)
  })
  service.on('POST /userVoice/clone/{voiceId}/confirm', call => {
    const slot = slotWithAttempts(call, call.params.voiceId)
    saveVoice(slot, statusOf(slot) === 7 ? slot.clone?.timbre : undefined)
  })
  service.on('POST /userVoice/clone/{voiceId}/discard', call => void (ownSlot(call).clone = undefined))

  service.on('POST /userVoice/design', call => {
    const designs = designsOf(call)
    const timbre = designedTimbre(call.body.prompt, designs.size)
    const voiceId = randomUUID()
    designs.set(voiceId, timbre)
    return { voiceId, previewUrl: previewPath(call, timbre, call.body.previewText) }
  })
  service.on('POST /userVoice/design/confirm', call =>
    saveVoice(slotWithAttempts(call, call.body.id), designsOf(call).get(call.body.voiceId)),
  )

  service.on('GET /userVoice/mix/voices', call =>
    mixableVoices(call).map(({ timbre, ...voice }) => ({ ...voice, voiceDemo: previewPath(call, timbre) })),
  )
  service.on('GET /userVoice/mix/limit', call => limitsOf(call).mixVoices)
  service.on('GET /userVoice/mix/save-slot/limit', call => Math.min(limitsOf(call).mixSlots, 9999))
  service.on('POST /userVoice/mix/preview', call => ({
    previewUrl: previewPath(call, timbreOfMix(call, call.body), call.body.previewText),
  }))
  service.on('POST /userVoice/mix', call => {
    const mix = call.body
    const timbre = timbreOfMix(call, mix)
    const saved = slotsOf(call).filter(slot => slot.mix)
    if (!mix.id && saved.length >= limitsOf(call).mixSlots)
      throw new Refusal(400, { zh: '混音保存位已用完', en: 'Your mix save slots are full' })
    const slot = mix.id ? saved.find(({ id }) => id === mix.id) : addSlot(call, 'free')
    if (!slot) throw new Refusal(404, { zh: '混音不存在', en: 'This mix does not exist' })
    Object.assign(slot, { name: mix.name, mix, timbre })
  })
}
