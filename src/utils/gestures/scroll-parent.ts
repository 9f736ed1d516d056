/** The nearest ancestor that scrolls vertically: the page, or an area or sheet with its own scrolling. */
export function scrollParent(element: Element): HTMLElement | null {
  let parent = element.parentElement
  while (parent && !/auto|scroll/.test(getComputedStyle(parent).overflowY)) parent = parent.parentElement
  return parent
}
