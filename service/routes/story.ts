import type { Service } from '../service'

export function story(service: Service) {
  service.on('POST /app/story/upload-cover', ({ body }) => service.keepUpload(body.file, 'story'))
}
