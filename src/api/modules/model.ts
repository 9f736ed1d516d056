import { call, omitEmpty, type Id } from '../call'

export const model = {
  getModelNames: call()(
    'GET /models/names',
    (modelType: string, modelName?: string, includePlusOnly?: boolean) => ({
      modelType,
      ...omitEmpty({ modelName }),
      includePlusOnly,
    }),
  ),
  getModelVoices: call()(
    'GET /models/{modelId}/voices',
    (voiceName: string = '', includePlusOnly?: boolean) => ({
      voiceName,
      includePlusOnly,
    }),
  ),

  // Model administration; no screen uses these yet.
  getModelList: call()('GET /models/list'),
  getModelProviders: call()('GET /models/{modelType}/provideTypes'),
  addModel: call()('POST /models/{modelType}/{provideCode}'),
  updateModel: call()('PUT /models/{modelType}/{provideCode}/{modelId}'),
  deleteModel: call()('DELETE /models/{modelId}'),
  getModelConfig: call()('GET /models/{modelId}'),
  getLlmModelCodeList: call()('GET /models/llm/names'),
  updateModelStatus: call()('PUT /models/enable/{modelId}/{status}'),
  setDefaultModel: call()('PUT /models/default/{modelId}'),
  getModelProvidersPage: call()('GET /models/provider'),
  addModelProvider: call()('POST /models/provider'),
  updateModelProvider: call()('PUT /models/provider'),
  deleteModelProviderByIds: call()('POST /models/provider/delete', (ids: Id[]) => ids),
  getPluginFunctionList: call()('GET /models/provider/plugin/names'),
}
