import { randomUUID } from 'node:crypto'
import { unzipSync } from 'fflate'
import { findAgent, type Agent } from '../agents'
import { Refusal, type Call } from '../service'
import { slice } from '../state'
import type { ModelSettings } from './formats'
import { manifestOf, sampleFiles, sampleModelUrl } from './sample'

type Scope = Pick<Call, 'state'>

interface ModelPackage {
  files: Record<string, Uint8Array>
  modelUrl: string
  /** When the review ends; absent until a doll is saved with the package. */
  approvedAt?: number
}

const reviewMs = 30_000
const maxUnpackedBytes = 200_000_000

export const packagesOf = slice(
  () =>
    new Map<string, ModelPackage>([
      ['sample', { files: sampleFiles(), modelUrl: sampleModelUrl, approvedAt: 0 }],
    ]),
)

/** Every text but the names: the paths of textures, motions, sounds and whatever else a runtime may load. */
function referencesIn(value: unknown): string[] {
  if (typeof value === 'string') return [value]
  return Object.entries(value ?? {}).flatMap(([key, inner]) => (key === 'Name' ? [] : referencesIn(inner)))
}

function unpack(zip: Uint8Array) {
  try {
    let size = 0
    const files = unzipSync(zip, { filter: ({ originalSize }) => (size += originalSize) <= maxUnpackedBytes })
    const main = Object.keys(files).find(path => /(^|\/)[^./][^/]*\.model3\.json$/i.test(path))!
    const settings = JSON.parse(new TextDecoder().decode(files[main])) as ModelSettings
    return { files, main, manifest: manifestOf(settings), references: referencesIn(settings.FileReferences) }
  } catch {
    throw new Refusal(400, {
      zh: '压缩包里没有可用的模型主文件（.model3.json）',
      en: 'The zip has no usable main model file (.model3.json)',
    })
  }
}

export function addPackage(scope: Scope, zip: Uint8Array) {
  const { files, main, manifest, references } = unpack(zip)
  const assetId = randomUUID()
  const folder = `/live2d/${assetId}/`
  const modelUrl = folder + main.split('/').map(encodeURIComponent).join('/')
  // The runtime fetches what the package refers to on the phone of everyone who calls the doll.
  const base = `http://service${modelUrl}`
  const isInside = (path: string) =>
    URL.canParse(path, base) && new URL(path, base).href.startsWith(`http://service${folder}`)
  if (!references.every(isInside))
    throw new Refusal(400, {
      zh: '模型引用了压缩包以外的文件',
      en: 'The model refers to files outside the zip',
    })
  packagesOf(scope).set(assetId, { files, modelUrl })
  return { assetId, modelUrl, manifest, auditStatus: 'draft' }
}

const packageOf = (scope: Scope, doll: Agent) => packagesOf(scope).get(String(doll.config?.live2dAssetId))

export function submitModel(scope: Scope, doll: Agent) {
  const saved = packageOf(scope, doll)
  if (saved) saved.approvedAt ??= Date.now() + reviewMs
}

/** Empty for a doll without a package. A status in the doll's configuration wins, so that a test can set one. */
export function reviewStatusOf(scope: Scope, doll: Agent): unknown {
  const approvedAt = packageOf(scope, doll)?.approvedAt
  const status = approvedAt === undefined ? '' : approvedAt <= Date.now() ? 'approved' : 'pending'
  return doll.config?.live2dAuditStatus ?? status
}

/** The model's part of the chat configuration. An adopted doll has its original's. */
export function shownModelOf(scope: Scope, doll: Agent) {
  const owner = findAgent(scope, doll.oriId) ?? doll
  const saved = packageOf(scope, owner)
  if (!saved || !owner.config) return {}
  const { live2dEnabled, live2dManifest, live2dActionMap } = owner.config
  return {
    live2dEnabled,
    live2dModelUrl: saved.modelUrl, // what was reviewed, whatever URL the owner has saved
    live2dManifest,
    live2dActionMap,
    live2dAuditStatus: reviewStatusOf(scope, owner),
  }
}
