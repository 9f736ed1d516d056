import type { ChatConfig } from '@/api/modules/agent'
import { apiBaseUrl } from '@/config'
import { firstText, isOn, readObject } from '@/utils/format/values'

/** The first status that is given, in lower case; empty if none is. 0 and false are given, and mean refused. */
export function firstStatus(...states: unknown[]): string {
  const state = states.find(state => state !== undefined && state !== null && state !== '') ?? ''
  return String(typeof state === 'boolean' ? Number(state) : state).toLowerCase()
}

type StatusFields = Pick<ChatConfig, 'live2dAuditStatus' | 'live2dStatus' | 'live2dAssetStatus'>

export const auditStatusOf = (config: StatusFields): string =>
  firstStatus(config.live2dAuditStatus, config.live2dStatus, config.live2dAssetStatus)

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
export const agentHasLive2d = (config: ChatConfig): boolean =>
  isOn(config.live2dEnabled) &&
  Boolean(live2dUrlOf(config)) &&
  allows(auditStatusOf(config), 'approved') &&
  allows(firstStatus(config.live2dAssetStatus, config.live2dStatus), 'enabled')
