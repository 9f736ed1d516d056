import type { StoryServicePref } from '../../src/api/modules/story'
import type { Service } from '../service'
import { userSlice } from '../state'

export const readerPrefOf = userSlice((): StoryServicePref => ({
  fontScale: 3,
  lineMode: 'cozy',
  typeSpeed: 3,
  backgroundDepth: 50,
  readSpeed: 100,
  ttsVoiceId: '',
  tileConsumeEnabled: false,
}))

export function story(service: Service) {
  service.on('POST /app/story/upload-cover', ({ body }) => service.keepUpload(body.file, 'story'))
  service.on('POST /app/story/reader/pref', call => {
    const pref = readerPrefOf(call)
    const { tileConsumeEnabled = pref.tileConsumeEnabled, ...patch } = call.body
    return Object.assign(pref, patch, { tileConsumeEnabled: !!tileConsumeEnabled })
  })
}
