import { computed, inject, watch, type Ref } from 'vue'
import { absorbDoubleTap } from '@/shell/double-tap'
import { addHook, appBackHandlers, isCovered, pageKey } from '@/shell/pages'

interface Layer {
  element: HTMLElement
  /** What the layer covers: its page, or the whole app. */
  scope: Element | null
  zIndex: number
  focusedBefore: HTMLElement | null
}

/** All open layers, the newest last. In each scope the newest is drawn on top and is the only one that takes input. */
const layers: Layer[] = []
let madeInert: HTMLElement[] = []

const topLayerIn = (scope: Element | null) => layers.findLast(layer => layer.scope === scope)

function updateInert() {
  for (const element of madeInert) element.inert = false
  madeInert = []
  for (const layer of layers) {
    if (layer !== topLayerIn(layer.scope)) continue
    for (let node = layer.element; node !== layer.scope && node.parentElement; node = node.parentElement)
      for (const other of node.parentElement.children as Iterable<HTMLElement> & HTMLCollection)
        if (other !== node && !other.inert && !other.matches('.app > [role=status], .app > [role=alert]'))
          madeInert.push(other)
  }
  for (const element of madeInert) element.inert = true
}

function addLayer(element: HTMLElement): Layer {
  const scope = element.closest('.page-view, .app')
  const ownZIndex = Number(getComputedStyle(element).zIndex) || 0
  const zIndex = Math.max(ownZIndex, (topLayerIn(scope)?.zIndex ?? -1) + 1)
  if (zIndex > ownZIndex) element.style.zIndex = String(zIndex)
  const layer = { element, scope, zIndex, focusedBefore: document.activeElement as HTMLElement | null }
  layers.push(layer)
  updateInert()
  if (isCovered(element)) return layer // on a covered page, or under a layer of the app
  absorbDoubleTap()
  layer.focusedBefore?.blur()
  ;(element.querySelector<HTMLElement>('[autofocus]') ?? element).focus({ preventScroll: true })
  return layer
}

function removeLayer(layer: Layer) {
  const { element, scope, focusedBefore } = layer
  layers.splice(layers.indexOf(layer), 1)
  updateInert()
  absorbDoubleTap()
  // A newer layer keeps the focus that it has taken, and a field would bring the keyboard back.
  const isFree = document.activeElement === document.body || element.contains(document.activeElement)
  if (!isFree) return
  const returns = focusedBefore?.isConnected && !focusedBefore.matches('input, textarea, body')
  const target =
    returns && !isCovered(focusedBefore) ? focusedBefore : (topLayerIn(scope) ?? layers.at(-1))?.element
  if (target && !isCovered(target)) target.focus({ preventScroll: true })
  // Where nothing took the focus, a second Enter would press the fading button again.
  if (element.contains(document.activeElement)) (document.activeElement as HTMLElement).blur()
}

/**
 * Makes an element a modal layer while it exists: it is drawn above the open layers, hides the keyboard, takes the
 * focus (for its `autofocus` field, if it has one) and makes everything else inert. Afterwards the focus returns.
 */
export function useModal(root: Readonly<Ref<HTMLElement | null>>) {
  watch(root, (element, _, onCleanup) => {
    if (!element) return
    const layer = addLayer(element)
    onCleanup(() => removeLayer(layer))
  })
}

/** True from a layer's first opening on: it costs its page nothing until then, and can still fade out afterwards. */
export const useWasOpened = (isOpen: () => unknown) => computed<boolean>(before => before || !!isOpen())

/** Handles back presses while a layer is open. The layer that opened last is asked first. */
export function useLayerBack(isOpen: () => boolean, onBack: () => void) {
  const handlers = inject(pageKey, undefined)?.hooks.back ?? appBackHandlers
  const handler = () => {
    onBack()
    return true
  }
  watch(isOpen, (open, _, onCleanup) => open && onCleanup(addHook(handlers, handler)), { immediate: true })
}
