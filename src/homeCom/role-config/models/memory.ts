import type { ModelOption } from './options'

/** 0 no memory, 1 text, 2 text and voice. */
export type MemoryConf = 0 | 1 | 2

/** The setting and the model must agree: 0 goes with the no-memory model, 1 and 2 with any other. */
export interface Memory {
  conf: MemoryConf
  modelId: string
}

interface MemoryModels {
  options: ModelOption[]
  isLocked(option: ModelOption): boolean
}

function isNoMemoryModel(id: string, { options }: MemoryModels): boolean {
  const option = options.find(option => option.id === id)
  return /nomem/i.test([id, option?.text, option?.code].join(' '))
}

/** Prefers a model that the user may save. */
function defaultModelId(models: MemoryModels): string {
  const remembering = models.options.filter(({ id }) => !isNoMemoryModel(id, models))
  return (remembering.find(option => !models.isLocked(option)) ?? remembering.at(0))?.id ?? ''
}

/** The setting with a model that fits it; the current model stays where it does. */
export function chooseMemory(conf: MemoryConf, modelId: string, models: MemoryModels): Memory {
  if (conf === 0)
    return { conf, modelId: models.options.find(({ id }) => isNoMemoryModel(id, models))?.id ?? '' }
  const remembers = modelId && !isNoMemoryModel(modelId, models)
  return { conf, modelId: remembers ? modelId : defaultModelId(models) }
}

export function readMemory(storedConf: unknown, modelId: string, models: MemoryModels): Memory {
  const stored = Number(storedConf ?? 1)
  const conf = isNoMemoryModel(modelId, models) ? 0 : stored === 0 || stored === 2 ? stored : 1
  // Without the list, which may have failed to load, the stored model cannot be replaced by a better one.
  return models.options.length ? chooseMemory(conf, modelId, models) : { conf, modelId }
}
