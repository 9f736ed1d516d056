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
import { modelComponentsOf, type DesignState } from './design/payload'
import { createCatalogue } from './panel/catalogue'
import { createCustomMakeup } from './panel/custom-makeup'
import { createSelection } from './panel/selection'

/** For a host around the app; the app itself reads none of the three. */
function publish(payload: { components: object[] }) {
  writeStorage('avatar_unity_model_payload', payload)
  emitAppEvent('avatar:unity_model_payload_change', payload)
  sendAvatarPayload(payload)
}

export function createEditor(view: AvatarCommands, query: EditorQuery, isOrdering: () => boolean) {
  const scope = getCurrentScope()!
  const busy = createBusy()
  const design = createDesign()
  const draft = createDraft({
    design,
    view,
    query,
    isDirty: () => work.isDirty(),
    onSaved() {
      renewal.cancel() // it may be older
      work.markSaved()
    },
  })
  const applying = createApplying({ design, view, busy })
  const catalogue = createCatalogue({ design, busy, draft: draft.fields })
  const selection = createSelection({ design, catalogue, applying })
  const customMakeup = createCustomMakeup({ design, catalogue, applying, draft: draft.fields })
  const viewport = createViewport(design, view)

  watch(
    () => [design.worn, design.cart, draft.fields.name],
    () => publish({ components: modelComponentsOf(design.worn) }),
    { immediate: true },
  )

  function reportFailure(error: unknown) {
    console.warn('[avatar] design not loaded', describeError(error))
    if (scope.active && !view.isUnsupported) showFailure(error, t('common.fail'))
  }

  const current = (): DesignState => ({
    name: draft.fields.name,
    resourceUrl: draft.fields.resourceUrl,
    parts: design.snapshot(),
  })

  /** When models fail, the others stay on view and the editor can be used. */
  async function show({ parts, ...texts }: DesignState) {
    Object.assign(draft.fields, texts)
    design.worn.forEach(design.remove)
    await busy.during(t('avatarBuilder.loadingInitialModel'), () => applying.load(parts)).catch(reportFailure)
  }

  const work = useUnsavedWork({
    read: () => (opening.loading ? undefined : current()),
    restore: edited => void show(edited),
    // The page's title is that of the tab which leads here.
    question: () => ({ content: t('common.unsavedContent', { page: t('avatarBuilder.title') }) }),
  })

  /** It fails only without the design. */
  const opening = useLoader(
    (fetched?: DesignState) =>
      busy.during(t('avatarBuilder.loadingInitialModel'), async () => {
        const latest = fetched ?? (await draft.fetch())
        if (!scope.active) return
        await Promise.all([
          show(latest),
          catalogue.tab || catalogue.openCategory(catalogue.category, { quiet: true }),
        ])
      }),
    { onData: () => work.markSaved(), onError: reportFailure },
  )

  /**
   * Shows what another device has saved since, unless there is something here that the service does not have. A save or
   * an order must not take its picture of a doll that loads anew.
   */
  const renewal = useLoader(draft.fetch, {
    onData(latest) {
      const hasUnticked = design.checkedLines.length < design.cart.length
      const isInUse = !!busy.text || draft.isSaving || isOrdering()
      if (!work.isDirty() && !hasUnticked && !isInUse) void opening.load(latest)
    },
  })

  return {
    busy,
    design,
    draft,
    work,
    renewal,
    applying,
    catalogue,
    selection,
    customMakeup,
    viewport,
    opening,
  }
}

export type Editor = ReturnType<typeof createEditor>
export const editorKey: InjectionKey<Editor> = Symbol('editor')
export const useEditor = () => inject(editorKey)!
