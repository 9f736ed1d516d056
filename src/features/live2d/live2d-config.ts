import type { ChatConfig } from '@/api/modules/agent'
import { apiBaseUrl } from '@/config'
import { firstText, isOn, readObject } from '@/utils/format/values'

/** The first status that is given, in lower case; empty if none is. 0 and false are given, and mean refused. */
export function firstStatus(...states: unknown[]): string {
  const state = states.find(state => state !== undefined && state !== null && state !== '') ?? ''
  return String(typeof state === 'boolean' ? Number(state) : state).toLowerCase()
}

/** Makes a path under the service's base URL absolute. */
export function normalizeLive2dUrl(source: string): string {
  const url = source.trim()
  if (!url || /^(https?:\/\/|data:|blob:|file:|_doc\/|\/static\/)/i.test(url)) return url
  return `${apiBaseUrl}/${url.replace(/^\//, '')}`
}

export function live2dUrlOf(config: ChatConfig): string {
  const manifest = readObject(config.live2dManifest)
  return normalizeLive2dUrl(firstText(config.live2dModelUrl, manifest.modelUrl, manifest.model))
}

const allows = (status: string, word: string) => !status || status === word || isOn(status)

/** Whether a doll's model can be shown: switched on, present, approved and available. */
export function agentHasLive2d(config: ChatConfig): boolean {
  const { live2dAuditStatus, live2dStatus, live2dAssetStatus } = config
  return (
    isOn(config.live2dEnabled) &&
    Boolean(live2dUrlOf(config)) &&
    allows(firstStatus(live2dAuditStatus, live2dStatus, live2dAssetStatus), 'approved') &&
    allows(firstStatus(live2dAssetStatus, live2dStatus), 'enabled')
  )
}
