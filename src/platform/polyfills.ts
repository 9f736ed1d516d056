// Before iOS 15.5 and Chromium 102. Only reflects the attribute; base.css keeps pointers away from it.
if (!('inert' in HTMLElement.prototype))
  Object.defineProperty(HTMLElement.prototype, 'inert', {
    get(this: HTMLElement) {
      return this.hasAttribute('inert')
    },
    set(this: HTMLElement, inert: boolean) {
      this.toggleAttribute('inert', !!inert)
    },
  })
