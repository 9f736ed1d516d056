import { inject, provide, type InjectionKey } from 'vue'
import { askConfirm } from '@/shell/dialogs'
import { t } from '@/texts'
import { createCropper } from './cropper/cropper'
import { createEyes } from './eyes/eyes'
import { createLive2d } from './live2d/live2d'
import { createMember } from './member'
import { createRecord } from './record'
import { createDollStatus } from './status'

export type RoleConfig = ReturnType<typeof createRoleConfig>

/** The modules of the page. Nothing is requested without a doll id. */
export function createRoleConfig(agentId: string) {
  const status = createDollStatus()
  const member = createMember()
  const cropper = createCropper()

  const eyes = createEyes()

  const live2d = createLive2d()

  const confirmReview = () =>
    askConfirm({
      title: t('roleConfig.publicSaveAuditTitle'),
      content: t('roleConfig.publicSaveAuditConfirm'),
    })

  const record = createRecord({
    agentId,
    status,
    sections: [eyes, live2d],
    checks: [
      () => !status.isFosterReadonly || t('roleConfig.fosterReadonlyToast'),
      () => !status.isShared || confirmReview(),
    ],
    beforeLoad: () => member.load(),
  })
  if (agentId) void record.load()

  return { agentId, status, member, cropper, record, eyes, live2d }
}

const key: InjectionKey<RoleConfig> = Symbol('role configuration')
export const provideRoleConfig = (config: RoleConfig) => provide(key, config)
export const useRoleConfig = (): RoleConfig => inject(key)!
