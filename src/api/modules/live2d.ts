import { upload, type Id, type LocalFile } from '../call'

/** A package as the service has unpacked it. The manifest and the maps are records, or the same as JSON. */
export interface Live2dUpload {
  assetId?: Id
  id?: Id
  modelUrl?: string
  manifest?: unknown
  auditStatus?: unknown
  status?: unknown
  live2dActionMap?: unknown
  actionMap?: unknown
}

export const live2d = {
  upload: upload<Live2dUpload | null>()('POST /agent/live2d/upload', (file: LocalFile, agentId?: Id) => ({
    file,
    fields: { agentId },
  })),
}
