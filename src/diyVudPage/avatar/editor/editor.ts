import { getCurrentScope, inject, watch, type InjectionKey } from 'vue'
import { sendAvatarPayload } from '@/platform/avatar-bridge'
import { describeError } from '@/platform/log'
import { writeStorage } from '@/platform/storage'
import { emitAppEvent } from '@/shell/events'
import { t } from '@/texts'
import { mergeEdits } from '@/utils/app/edits'
import { showFailure } from '@/utils/app/failure'
import { useUnsavedWork } from '@/utils/app/unsaved-work'
import { useLoader } from '@/utils/async/loader'
import type { AvatarCommands } from '../view/commands'
import { createViewport } from './appearance'
import { createBusy } from './busy'
import { createApplying } from './design/applying'
import { createDesign } from './design/design'
import { createDraft, type EditorQuery } from './design/draft'
import { comparable, modelComponentsOf, type ComparableDesign, type DesignState } from './design/payload'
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
  const draft = createDraft({
    design,
    view,
    query,
    update: async () => follow(await draft.fetch()),
    isDirty: () => work.isDirty(),
    onSaved() {
      stored = comparable(current())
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

  /** What the service had when the design was loaded or saved last. */
  let stored: ComparableDesign | undefined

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
    read: () => ({ ...current(), stored }),
    restore({ stored: before, ...edited }) {
      stored = before
      void show(edited)
    },
    latest: { fetch: draft.fetch, show: latest => void (busy.text || follow(latest)) },
  })

  /**
   * Takes over what another device has saved since; the user's edits stay. Unlike `work.update`, it loads models only if
   * the parts have changed.
   */
  async function follow(latest: DesignState) {
    const [isEdited, before, now] = [work.isDirty(), stored!, comparable(latest)]
    const edited = isEdited ? comparable(current()) : before
    const { parts, ...texts } = await mergeEdits(before, edited, now)
    stored = now
    if (parts !== edited.parts) await show({ ...texts, parts: latest.parts })
    else Object.assign(draft.fields, texts)
    if (!isEdited) work.markSaved()
  }

  /** It fails only without the design. */
  const opening = useLoader(
    () =>
      busy.during(t('avatarBuilder.loadingInitialModel'), async () => {
        const latest = await draft.fetch()
        if (!scope.active) return
        stored = comparable(latest)
        await Promise.all([show(latest), catalogue.openCategory(catalogue.category, { quiet: true })])
      }),
    { onData: () => work.markSaved(), onError: reportFailure },
  )

  return { busy, design, draft, work, applying, catalogue, selection, customMakeup, viewport, opening }
}

export type Editor = ReturnType<typeof createEditor>
export const editorKey: InjectionKey<Editor> = Symbol('editor')
export const useEditor = () => inject(editorKey)!
