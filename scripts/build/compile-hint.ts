import type { Plugin } from 'vite'

/**
 * Most of the entry chunk runs at the start. With this first line, Chromium compiles all of it on a background thread
 * instead of function by function on the main one. Not a banner: Vite would put its preload table above that.
 */
export const compileHintPlugin = (): Plugin => ({
  name: 'compile-hint',
  generateBundle: {
    order: 'post',
    handler(_, bundle) {
      for (const file of Object.values(bundle))
        if (file.type === 'chunk' && file.isEntry) file.code = `//# allFunctionsCalledOnLoad\n${file.code}`
    },
  },
})
