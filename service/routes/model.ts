import type { Flag } from '../../src/api/call'
import { speak, toMp3, type Timbre } from '../chat/voice'
import { modelsByType, voicesByModel } from '../role/models'
import { fileUrl, type Call, type Service } from '../service'
import { demoText, savedVoicesOf } from '../voices/slots'

const offered = <Item extends { isPlusOnly?: Flag | null }>(includePlusOnly?: string, items: Item[] = []) =>
  items.filter(item => !item.isPlusOnly || includePlusOnly === 'true')

/** The demo is synthesised when its voice is first listed. */
export async function demoUrl(call: Pick<Call, 'service' | 'context'>, timbre: Timbre) {
  const path = `voice-demos/${Object.entries(timbre).flat().join('-')}.mp3`
  if (!call.service.files.has(path)) {
    const bytes = await toMp3(speak(demoText, timbre))
    call.service.files.set(path, { bytes, type: 'audio/mpeg' })
  }
  return fileUrl(call, path)
}

export function model(service: Service) {
  service.on('GET /models/names', call =>
    offered(call.query.includePlusOnly, modelsByType[call.query.modelType]),
  )
  // The user's own voices come first in every collection.
  service.on('GET /models/{modelId}/voices', call => {
    const own = savedVoicesOf(call).map(({ id, name, timbre }) => ({ id, name, timbre }))
    const presets = offered(call.query.includePlusOnly, voicesByModel[call.params.modelId]).map(
      ({ pitch, ...voice }) => ({ ...voice, timbre: { pitch } }),
    )
    return Promise.all(
      [...own, ...presets].map(async ({ timbre, ...voice }) => ({
        ...voice,
        voiceDemo: await demoUrl(call, timbre),
      })),
    )
  })
}
