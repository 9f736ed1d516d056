import { getCurrentScope, inject, watch, type InjectionKey } from 'vue'
import { sendAvatarPayload } from '@/platform/avatar-bridge'
import { describeError } from '@/platform/log'
import { writeStorage } from '@/platform/storage'
import { emitAppEvent } from '@/shell/events'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useUnsavedWork } from '@/utils/app/unsaved-work'
import { useLoader } from '@/utils/async/loader'
import type { AvatarCommands } from '../view/commands'
import { createViewport } from './appearance'
import { createBusy } from './busy'
import { createApplying } from './design/applying'
import { createDesign } from './design/design'
import { createDraft, type EditorQuery } from './design/draft'
import { modelComponentsOf } from './design/payload'
import { createCatalogue } from './panel/catalogue'
import { createCustomMakeup } from './panel/custom-makeup'
import { createSelection } from './panel/selection'

/** For a host around the app; the app itself reads none of the three. */
function publish(payload: { components: object[] }) {
  writeStorage('avatar_unity_model_payload', payload)
  emitAppEvent('avatar:unity_model_payload_change', payload)
  sendAvatarPayload(payload)
}

export function createEditor(view: AvatarCommands, query: EditorQuery) {
  const scope = getCurrentScope()!
  const busy = createBusy()
  const design = createDesign()
  const draft = createDraft({ design, view, query, onSaved: () => work.markSaved() })
  const applying = createApplying({ design, view, busy })
  const catalogue = createCatalogue({ design, busy, draft: draft.fields })
  const selection = createSelection({ design, catalogue, applying })
  const customMakeup = createCustomMakeup({ design, catalogue, applying, draft: draft.fields })
  const viewport = createViewport(design, view)

  watch(
    () => [design.worn, design.cart, draft.fields.name],
    () => publish({ components: modelComponentsOf(design) }),
    { immediate: true },
  )

  function reportFailure(error: unknown) {
    console.warn('[avatar] design not loaded', describeError(error))
    if (scope.active && !view.isUnsupported) showFailure(error, t('common.fail'))
  }

  const work = useUnsavedWork({
    read: () => ({
      name: draft.fields.name,
      resourceUrl: draft.fields.resourceUrl,
      parts: design.snapshot(),
    }),
    restore({ parts, ...fields }) {
      Object.assign(draft.fields, fields)
      design.worn.forEach(design.remove)
      void busy
        .during(t('avatarBuilder.loadingInitialModel'), () => applying.load(parts))
        .catch(reportFailure)
    },
  })

  /** It fails only without the design. When models fail, the others stay on view and the editor can be used. */
  const opening = useLoader(
    () =>
      busy.during(t('avatarBuilder.loadingInitialModel'), async () => {
        const parts = await draft.fetchParts()
        if (!scope.active) return
        await Promise.all([
          applying.load(parts).catch(reportFailure),
          catalogue.openCategory(catalogue.category, { quiet: true }),
        ])
      }),
    { onData: () => work.markSaved(), onError: reportFailure },
  )

  return { busy, design, draft, work, applying, catalogue, selection, customMakeup, viewport, opening }
}

export type Editor = ReturnType<typeof createEditor>
export const editorKey: InjectionKey<Editor> = Symbol('editor')
export const useEditor = () => inject(editorKey)!
