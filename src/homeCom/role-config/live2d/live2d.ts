import { proxyRefs, ref, shallowRef } from 'vue'
import type { AgentConfigRecord } from '@/api/modules/agent'
import { isOn, readObject } from '@/utils/format/values'

/** Label tables that older versions kept inside the manifest. */
const obsoleteKey = /^([eE]motion|[mM]otion|live2dEmotion|live2dMotion)Map$/
const draftStates = ['draft', 'temporary', 'temp', 'unsubmitted', 'wait_submit']

const readModel = (record: AgentConfigRecord) => ({
  live2dEnabled: isOn(record.live2dEnabled),
  live2dAssetId: record.live2dAssetId ?? '',
  live2dModelUrl: record.live2dModelUrl ?? '',
  live2dManifest: Object.fromEntries(
    Object.entries(readObject(record.live2dManifest)).filter(([key]) => !obsoleteKey.test(key)),
  ),
  live2dActionMap: { expressions: {}, motions: {}, ...readObject(record.live2dActionMap) },
})

/** The doll's Live2D model. A save submits a draft for review. */
export function createLive2d() {
  const model = shallowRef(readModel({}))
  const auditStatus = ref('')

  return proxyRefs({
    model,
    auditStatus,
    load(record: AgentConfigRecord) {
      model.value = readModel(record)
      auditStatus.value = String(
        record.live2dAuditStatus || record.live2dStatus || record.live2dAssetStatus || '',
      )
    },
    fields: () => ({ ...model.value, live2dExpressionLabels: {}, live2dMotionLabels: {} }),
    onSaved() {
      if (model.value.live2dAssetId && draftStates.includes(auditStatus.value.toLowerCase()))
        auditStatus.value = 'pending'
    },
  })
}
