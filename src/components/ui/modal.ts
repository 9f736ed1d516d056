import { watch, type Ref } from 'vue'

/**
 * What every layer above a page does while it stands there: it hides the keyboard, takes the focus (for its
 * `autofocus` field, if it has one), and keeps everything around it out of reach. Afterwards the focus returns to
 * where it was.
 */
export function useModal(root: Readonly<Ref<HTMLElement | null>>) {
  watch(root, (layer, _, onCleanup) => {
    if (!layer) return
    const before = document.activeElement as HTMLElement | null
    before?.blur()
    const around: HTMLElement[] = []
    for (let node = layer; node.parentElement && !node.matches('.page-view, .app'); node = node.parentElement)
      for (const other of node.parentElement.children as Iterable<HTMLElement> & HTMLCollection)
        if (other !== node && !other.inert) around.push(other as HTMLElement)
    for (const other of around) other.inert = true
    const field = layer.querySelector<HTMLElement>('[autofocus]')
    ;(field ?? layer).focus({ preventScroll: true })
    onCleanup(() => {
      for (const other of around) other.inert = false
      // A field would bring the keyboard back, and a newer layer keeps the focus that it has taken.
      const isFree = document.activeElement === document.body || layer.contains(document.activeElement)
      if (isFree && !before?.matches('input, textarea')) before?.focus({ preventScroll: true })
    })
  })
}
