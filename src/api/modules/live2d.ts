import { upload, type Id, type LocalFile } from '../call'

export const live2d = {
  upload: (file: LocalFile, agentId?: Id) => upload('/agent/live2d/upload', file, { fields: { agentId } }),
}
