import type { Flag } from '../../src/api/call'
import { speak, toMp3 } from '../chat/voice'
import { modelsByType, voicesByModel } from '../role/models'
import { fileUrl, type Call, type Service } from '../service'

const offered = <Item extends { isPlusOnly?: Flag | null }>(includePlusOnly?: string, items: Item[] = []) =>
  items.filter(item => !item.isPlusOnly || includePlusOnly === 'true')

/** The demo is synthesised when its voice is first listed. */
export async function demoUrl(call: Pick<Call, 'service' | 'context'>, pitch: number) {
  const path = `voice-demos/${pitch}.mp3`
  if (!call.service.files.has(path)) {
    const bytes = await toMp3(speak('你好呀，以后就用这个声音陪你说话，好不好？', pitch))
    call.service.files.set(path, { bytes, type: 'audio/mpeg' })
  }
  return fileUrl(call, path)
}

export function model(service: Service) {
  service.on('GET /models/names', call =>
    offered(call.query.includePlusOnly, modelsByType[call.query.modelType]),
  )
  service.on('GET /models/{modelId}/voices', call =>
    Promise.all(
      offered(call.query.includePlusOnly, voicesByModel[call.params.modelId]).map(
        async ({ pitch, ...voice }) => ({
          ...voice,
          voiceDemo: await demoUrl(call, pitch),
        }),
      ),
    ),
  )
}
