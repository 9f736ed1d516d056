/*
 * Lists the models and voices that can be chosen, and declares the calls that administer models
 * and their providers. Only the two listing calls have typed records; the administrative ones
 * leave their results untyped.
 */
import { call, listCall, omitEmpty, type Flag, type Id } from '../call'

/** What models and voices have in common. The fields in snake case are older names. */
interface Listed {
  id?: Id
  /**
   * Either spelling may be absent or null, so a reader has to try both before taking the flag as
   * unset.
   */
  isPlusOnly?: Flag | null
  is_plus_only?: Flag | null
  /**
   * May arrive as text, so convert it before comparing: as strings, "10" sorts before "9".
   */
  sort?: number | string | null
}

export interface ModelRecord extends Listed {
  modelName?: string
  modelCode?: string | null
  model_code?: string | null
  /** How much of the quota the model uses. */
  consumeMultiplier?: number | string | null
  consume_multiplier?: number | string | null
}

export interface VoiceRecord extends Listed {
  name?: string
  /** The URL of a demo clip. */
  voiceDemo?: string | null
  /**
   * Each of the three language fields may hold one string or a list, so bring them to one form
   * before matching.
   */
  languages?: string | string[] | null
  languageType?: string | string[] | null
  language_type?: string | string[] | null
}

/**
 * An empty `modelName` is left out of the query, whereas `voiceName` is passed on even when empty.
 * `deleteModelProviderByIds` sends the bare array, not an object with an `ids` field.
 */
export const model = {
  getModelNames: listCall<ModelRecord>()(
    'GET /models/names',
    (modelType: string, modelName?: string, includePlusOnly?: boolean) => ({
      modelType,
      ...omitEmpty({ modelName }),
      includePlusOnly,
    }),
  ),
  getModelVoices: listCall<VoiceRecord>()(
    'GET /models/{modelId}/voices',
    (voiceName: string = '', includePlusOnly?: boolean) => ({
      voiceName,
      includePlusOnly,
    }),
  ),

  // The administration of models, for a later page.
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
