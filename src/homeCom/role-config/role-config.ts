import { inject, provide, watch, type InjectionKey } from 'vue'
import { askConfirm } from '@/shell/dialogs'
import { onPageShow } from '@/shell/pages'
import { t } from '@/texts'
import { createAdvanced } from './advanced/advanced'
import { createDialogues } from './advanced/dialogues'
import { createOpenings } from './advanced/openings'
import { createWorldbook } from './advanced/worldbook'
import { createCropper } from './cropper/cropper'
import { createEyes } from './eyes/eyes'
import { createAlbum } from './identity/album'
import { createIdentity } from './identity/identity'
import { createLive2d } from './live2d/live2d'
import { createMember } from './member'
import { createAuditions } from './models/auditions'
import { createModels } from './models/models'
import { createVoice } from './models/voice'
import { createWakeWord } from './models/wake-word'
import { createPublishing } from './publishing/publishing'
import { createRecord } from './record'
import { createDollStatus } from './status'

export type RoleConfig = ReturnType<typeof createRoleConfig>

/** The modules of the page. Nothing is requested without a doll id. */
export function createRoleConfig(agentId: string) {
  const status = createDollStatus()
  const member = createMember()
  const cropper = createCropper()

  const eyes = createEyes({ member, cropper })

  const models = createModels(member)
  const voice = createVoice({ status, collectionId: () => models.ids.tts })
  const wakeWord = createWakeWord()
  const worldbook = createWorldbook(member)
  const album = createAlbum(picture => cropper.crop(picture, 'avatar'))

  const sections = {
    identity: createIdentity(agentId, member),
    album,
    eyes,
    advanced: createAdvanced(),
    openings: createOpenings(),
    dialogues: createDialogues(),
    worldbook,
    models,
    voice,
    auditions: createAuditions(agentId, status),
    wakeWord,
    live2d: createLive2d(agentId),
  }

  const confirmReview = () =>
    askConfirm({
      title: t('roleConfig.publicSaveAuditTitle'),
      content: t('roleConfig.publicSaveAuditConfirm'),
    })

  const record = createRecord({
    agentId,
    status,
    sections: Object.values(sections),
    checks: [
      () => !status.isFosterReadonly || t('roleConfig.fosterReadonlyToast'),
      () => ![...models.chosen, voice.chosen].some(member.isLocked) || t('roleConfig.plusOnlySaveBlocked'),
      () => status.isCarrier || worldbook.check(),
      () => !status.isShared || confirmReview(),
      wakeWord.check,
    ],
    beforeLoad() {
      void eyes.library.load()
      return Promise.all([member.load(), models.fetchOptions()])
    },
  })
  if (agentId) void record.load()
  onPageShow(() => record.isLoaded && !member.isPlusMember && member.load()) // the user may have joined meanwhile
  watch(
    () => record.isLoaded,
    () => sections.identity.applyQuizResult(),
  )

  const publishing = createPublishing({
    agentId,
    status,
    hasPicture: () => Boolean(album.avatar || album.images.length),
    reload: record.reload,
  })

  return { agentId, status, member, cropper, record, publishing, ...sections }
}

const key: InjectionKey<RoleConfig> = Symbol('role configuration')
export const provideRoleConfig = (config: RoleConfig) => provide(key, config)
export const useRoleConfig = (): RoleConfig => inject(key)!
