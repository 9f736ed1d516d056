import { computed, proxyRefs, shallowRef } from 'vue'
import type { AgentConfigRecord } from '@/api/modules/agent'
import { isOn } from '@/utils/format/values'

export type DollStatus = ReturnType<typeof createDollStatus>

/** The part of the record that only the service changes: publishing, review and origin. */
export function createDollStatus() {
  const record = shallowRef<AgentConfigRecord>({})
  const hasStatus = (...codes: string[]) => computed(() => codes.includes(String(record.value.publishStatus)))
  const isSecret = hasStatus('2')
  const hasReview = (state: string) =>
    computed(() => isSecret.value && record.value.publishAuditStatus === state)

  return proxyRefs({
    load: (loaded: AgentConfigRecord) => void (record.value = loaded),
    isSecret,
    isShared: hasStatus('1'),
    isFosterReadonly: hasStatus('6', '7'),
    isPublishAuditPending: hasReview('pending'),
    isPublishAuditRejected: hasReview('rejected'),
    rejectionReason: computed(() => record.value.publishAuditReason),
    /** An adopted copy of another doll. */
    isCarrier: computed(() => Boolean(record.value.oriId)),
    origin: computed(() => record.value.simpleVO),
    isOriginRecalled: computed(() => !isOn(record.value.oriVisible ?? true)),
  })
}
