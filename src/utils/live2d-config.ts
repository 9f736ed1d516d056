const isOn = (value: unknown, word: string) =>
  [undefined, null, '', true, 1, '1', word].includes(
    typeof value === 'string' ? value.toLowerCase() : (value as any),
  )

/** Whether a doll's figure can be shown: switched on, there, approved and available. */
export function agentHasLive2d(config: any): boolean {
  const {
    live2dEnabled,
    live2dModelUrl,
    live2dManifest,
    live2dStatus,
    live2dAuditStatus,
    live2dAssetStatus,
  } = config
  const manifest = typeof live2dManifest === 'string' ? readJson(live2dManifest) : live2dManifest
  return (
    [true, 1, '1', 'true'].includes(live2dEnabled) &&
    Boolean(live2dModelUrl?.trim() || manifest?.modelUrl || manifest?.model) &&
    isOn(live2dAuditStatus || live2dStatus || live2dAssetStatus, 'approved') &&
    isOn(live2dAssetStatus || live2dStatus, 'enabled')
  )
}

function readJson(text: string): any {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
