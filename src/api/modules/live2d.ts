import { upload } from '../call'

export const live2d = {
  upload: (file: Blob) => upload(`/agent/live2d/upload`, file),
}
