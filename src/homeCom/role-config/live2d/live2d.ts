/*
 * Holds the state of one doll's Live2D model and turns it into what the page shows: options,
 * preview address, badge and placement. Stored records, fresh uploads and removal all pass through
 * `load`, so the same cleaning applies to each. An upload changes only this state; `fields`
 * supplies the values to save, and `onSaved` then moves a draft status on to pending.
 */
import { computed, getCurrentScope, proxyRefs, ref, shallowRef } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import type { AgentConfigRecord } from '@/api/modules/agent'
import type { Live2dUpload } from '@/api/modules/live2d'
import { normalizeLive2dActionMap } from '@/features/live2d/action-map'
import { firstStatus, normalizeLive2dUrl } from '@/features/live2d/live2d-config'
import { fileNameOf, type Live2dManifest } from '@/features/live2d/manifest'
import { normalizeTransform, type Live2dTransform } from '@/features/live2d/transform'
import { pickFiles } from '@/platform/files'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { fileExtensionOf } from '@/utils/format/text'
import { firstText, isOn, readObject } from '@/utils/format/values'
import { buildLive2dOptions, cleanLive2dActionMap } from './labels'
import { badgeOf, isLive2dDraftStatus } from './review'

/** Label tables that older versions kept inside the manifest. */
const obsoleteKey = /^([eE]motion|[mM]otion|live2dEmotion|live2dMotion)Map$/
/**
 * Without the global flag, `test` keeps no position between calls, so the pattern can be shared.
 * It also strips the ending when a file name serves as the model's name.
 */
const zipEnding = /\.zip$/i
/** Some file managers give an archive the generic type. */
const zipTypes = '.zip,application/zip,application/x-zip-compressed,application/octet-stream'

/** The content decides about a name without an extension. */
const isZip = async (file: File) =>
  zipEnding.test(file.name) || (!fileExtensionOf(file.name) && (await file.slice(0, 2).text()) === 'PK')

/**
 * Looks at top-level keys only, such as `emotionMap` or `live2dMotionMap`; other entries pass
 * unchanged.
 */
const sanitizeLive2dManifest = (stored: unknown): Live2dManifest =>
  Object.fromEntries(Object.entries(readObject(stored)).filter(([key]) => !obsoleteKey.test(key)))

/** The doll's Live2D model. A package is uploaded at once; the save attaches it and submits it for review. */
export function createLive2d(agentId: string) {
  // Taken now because after an `await` this scope is no longer the current one. The `!` requires a
  // caller that runs inside a scope.
  const scope = getCurrentScope()!
  const enabled = ref(false)
  const assetId = ref<Id>('')
  const modelUrl = ref('')
  // Shallow, so a change shows only when the whole object is replaced, as `load` and `place` do.
  const manifest = shallowRef<Live2dManifest>({})
  const actionMap = shallowRef(normalizeLive2dActionMap({}))
  const auditStatus = ref('')
  const previewVisible = ref(false)
  const previewUrl = computed(() => normalizeLive2dUrl(modelUrl.value))
  const options = computed(() => buildLive2dOptions(manifest.value))

  function load(record: AgentConfigRecord) {
    enabled.value = isOn(record.live2dEnabled)
    assetId.value = record.live2dAssetId ?? ''
    modelUrl.value = record.live2dModelUrl ?? ''
    manifest.value = sanitizeLive2dManifest(record.live2dManifest)
    // `options` is computed from `manifest`, so the manifest must be set first. Otherwise the
    // labels would be matched to the previous model and could be dropped.
    actionMap.value = cleanLive2dActionMap(normalizeLive2dActionMap(record.live2dActionMap), options.value)
    const { live2dAuditStatus, live2dStatus, live2dAssetStatus } = record
    // The first truthy field wins: 0, false and 'Approved' give 'Approved', but the string '0' is
    // truthy and is kept.
    auditStatus.value = firstStatus(live2dAuditStatus || live2dStatus || live2dAssetStatus || '') // 0 is not set
    previewVisible.value = Boolean(previewUrl.value)
  }

  function loadUpload(upload: Live2dUpload, fileName: string) {
    const found = readObject(upload.manifest)
    // Builds a record from the upload's alternative fields. The manifest's own name is preferred;
    // otherwise 'cat.zip' gives 'cat'.
    load({
      live2dEnabled: true,
      live2dAssetId: upload.assetId || upload.id,
      live2dModelUrl: firstText(upload.modelUrl, found.modelUrl, found.model),
      live2dManifest: { ...found, name: found.name || fileName.replace(zipEnding, '') },
      live2dActionMap: upload.live2dActionMap || upload.actionMap || found.actionMap,
      live2dAuditStatus: firstStatus(upload.auditStatus, upload.status, 'draft'),
    })
  }

  async function chooseLive2dZip() {
    const [file] = await pickFiles({ accept: zipTypes })
    if (!file) return
    // An empty file named 'a.zip' passes this check and gets the message below, while an empty
    // file without an extension stops here.
    if (!(await isZip(file))) return showToast(t('roleConfig.live2d.needZip'))
    if (!file.size) return showToast(t('roleConfig.live2d.readEmpty'))
    try {
      const { data, msg } = await withLoading(
        t('roleConfig.live2d.uploading'),
        api.live2d.upload(file, agentId),
      )
      if (!scope.active) return // the page was closed, so there is nothing left to save
      if (!data) return showToast(msg || t('roleConfig.live2d.uploadFail'), { icon: 'error' })
      loadUpload(data, file.name)
      showToast(t('roleConfig.live2d.uploadOk'))
    } catch (error) {
      showFailure(error, t('roleConfig.live2d.uploadFail'))
    }
  }

  return proxyRefs({
    enabled,
    manifest,
    actionMap,
    options,
    previewUrl,
    previewVisible,
    hasAsset: computed(() => Boolean(assetId.value)),
    name: computed(() =>
      firstText(manifest.value.name, manifest.value.modelName, fileNameOf(modelUrl.value)),
    ),
    parameterCount: computed(() =>
      Array.isArray(manifest.value.parameters) ? manifest.value.parameters.length : 0,
    ),
    badge: computed(() => badgeOf(auditStatus.value)),
    transform: computed(() => normalizeTransform(manifest.value.transform)),
    /** Without a transform, the model returns to the fitted placement. */
    place(transform?: Live2dTransform) {
      // Makes a new object, since changing the shallow one in place would not update `transform`.
      manifest.value = { ...manifest.value, transform: normalizeTransform(transform) }
    },
    chooseLive2dZip,
    // An empty record clears the asset id and address, so `hasAsset` becomes false.
    remove: () => load({}),
    load,
    fields: () => ({
      live2dEnabled: enabled.value,
      live2dAssetId: assetId.value,
      live2dModelUrl: modelUrl.value,
      live2dManifest: manifest.value,
      live2dActionMap: actionMap.value,
      live2dExpressionLabels: {},
      live2dMotionLabels: {},
    }),
    // Kept apart from `fields`, which leaves the review status out.
    unsent: () => ({ live2dAuditStatus: auditStatus.value }),
    onSaved() {
      // Other statuses stay: an approved model is still shown as approved after a save. An empty
      // status also stays, although its badge reads as draft.
      if (isLive2dDraftStatus(auditStatus.value)) auditStatus.value = 'pending'
    },
  })
}
