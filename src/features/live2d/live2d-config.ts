import type { ChatConfig } from '@/api/modules/agent'
import { readObject } from '@/utils/format/values'

/** The first of these states that is given must be a yes; where none is, nobody objected. */
function isPassed(word: string, ...states: unknown[]): boolean {
  const state = states.find(state => state !== undefined && state !== null && state !== '') ?? true
  return ['true', '1', word].includes(String(state).toLowerCase())
}

/** Whether a doll's figure can be shown: switched on, there, approved and available. */
export function agentHasLive2d(config: ChatConfig): boolean {
  const { live2dManifest, live2dStatus, live2dAssetStatus } = config
  const manifest = readObject(live2dManifest)
  return (
    [true, 1, '1', 'true'].includes(config.live2dEnabled ?? false) &&
    Boolean(config.live2dModelUrl?.trim() || manifest.modelUrl || manifest.model) &&
    isPassed('approved', config.live2dAuditStatus, live2dStatus, live2dAssetStatus) &&
    isPassed('enabled', live2dAssetStatus, live2dStatus)
  )
}
