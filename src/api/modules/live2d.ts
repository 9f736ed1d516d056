import { upload, type Id, type LocalFile } from '../call'

export const live2d = {
  upload: upload()('POST /agent/live2d/upload', (file: LocalFile, agentId?: Id) => ({
    file,
    fields: { agentId },
  })),
}
