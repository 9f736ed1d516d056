import { inject, provide, type InjectionKey } from 'vue'
import { onBackPress, onPageShow, pressBack } from '@/shell/pages'
import { useEdgeSwipe } from '@/utils/gestures/edge-swipe'
import { createGaps } from './gaps'
import { createQuotas } from './quotas'
import { createActions, createLint } from './saving/actions'
import { createCopy } from './saving/copy'
import { createLeaving } from './saving/leaving'
import { createRefusals } from './saving/refusals'
import { createSaves } from './saving/saves'
import { createStory } from './story'
import { createTemplates } from './templates'
import { createView } from './view'

function createEditor() {
  const story = createStory()
  const quotas = createQuotas(story)
  const gaps = createGaps(story, quotas)
  const view = createView(story, gaps)
  const refusals = createRefusals(story, view)
  const copy = createCopy(story)
  const saves = createSaves(story, copy, refusals)
  const lint = createLint(saves)
  const leaving = createLeaving(story, copy, saves, refusals)
  const actions = createActions({ story, quotas, view, refusals, saves, lint })
  const templates = createTemplates(story, view, lint)

  // The user may come back from the membership page with higher limits.
  onPageShow(() => void quotas.refresh())
  // Open layers and menus take the back press before this.
  onBackPress(() => {
    if (!view.previous()) void leaving.requestLeave()
    return true
  })
  useEdgeSwipe((deltaX, deltaY) => {
    if (deltaX >= Math.max(72, 1.25 * Math.abs(deltaY)) && !actions.isSubmitted) void pressBack()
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
