import { fileUrl, type Service } from '../service'
import { listComponents, modelPreviewPath, startingParts } from '../studio/catalogue'
import { baseModels } from '../studio/parts'

/** The base models and the parts of the 3D editor. */
export function studio(service: Service) {
  service.onPublic('POST /bjd/components/home/list', call =>
    baseModels.map(({ id, name }) => ({ id, name, previewUrl: fileUrl(call, modelPreviewPath(id)) })),
  )
  service.onPublic('POST /bjd/components/fisrt/editPage', call => startingParts(call, call.body.id))
  service.onPublic('POST /bjd/components/list', call => listComponents(call, call.body))
}
