import { whenever } from '@vueuse/core'
import { inject, provide, watch, type InjectionKey } from 'vue'
import { onBackPress, onPageShow, pressBack, usePageQuery, useSetPageQuery } from '@/shell/pages'
import { useEdgeSwipe } from '@/utils/gestures/edge-swipe'
import { createGaps } from './gaps'
import { createQuotas } from './quotas'
import { createActions, createLint } from './saving/actions'
import { createBackup } from './saving/backup'
import { createLeaving } from './saving/leaving'
import { createRefusals } from './saving/refusals'
import { createSaves } from './saving/saves'
import { takeUnsavedStory } from './saving/unsaved'
import { createStory } from './story'
import { createTemplates } from './templates'
import { createView } from './view'

function createEditor() {
  const route = 'pages/world/story/editor/index'
  const query = usePageQuery(route)
  const setQuery = useSetPageQuery(route)
  const story = createStory(query.engine)
  const quotas = createQuotas(story)
  const gaps = createGaps(story, quotas)
  const view = createView(story, gaps)
  const refusals = createRefusals(story, view)
  const saves = createSaves(story, refusals.clear)
  const lint = createLint(saves)
  const backup = createBackup(story)
  const leaving = createLeaving(story, saves, refusals, backup)
  const actions = createActions({ story, quotas, view, refusals, saves, lint, leaving })
  const templates = createTemplates(story, view, lint)

  const unsaved = takeUnsavedStory(query.unsaved)
  if (unsaved) {
    story.restore(unsaved)
    refusals.show(unsaved.error)
  } else if (query.id) {
    void story.load(query.id)
    whenever(() => story.isReady, backup.offerEarlier)
  } else if (query.imported) templates.applyImported()
  else void backup.offerEarlier()

  watch(
    () => story.id,
    id => setQuery({ id: String(id) }),
  )
  // The user may come back from the membership page with higher limits.
  onPageShow(() => void quotas.refresh())
  // Open layers and menus take the back press before this.
  onBackPress(() => {
    if (!view.previous()) void leaving.requestLeave()
    return true
  })
  useEdgeSwipe((deltaX, deltaY) => {
    if (deltaX >= Math.max(72, 1.25 * Math.abs(deltaY)) && !actions.publishing) void pressBack()
  })

  /** The message under a field: a refusal at once, a gap only after "next", a trial or publishing was tried. */
  const errorOf = (path: string) =>
    refusals.messages.get(path) ?? (view.showErrors ? gaps.of(view.step).get(path) : undefined)

  return { story, quotas, gaps, view, refusals, lint, actions, leaving, templates, errorOf }
}

const key: InjectionKey<ReturnType<typeof createEditor>> = Symbol('story editor')

export function provideEditor() {
  const editor = createEditor()
  provide(key, editor)
  return editor
}

export const useEditor = () => inject(key)!
