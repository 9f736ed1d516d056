import { call } from '../call'

export const model = {
  getModelNames: call()('GET /models/names', (modelType?: any, modelName?: any, includePlusOnly?: any) => ({
    modelType,
    modelName,
    includePlusOnly,
  })),
  getModelVoices: call()('GET /models/{modelId}/voices'),
}
