import type { Plugin } from 'vite'

/**
 * Much of a chunk runs as soon as its page opens. With this first line, Chromium compiles all of it on a background
 * thread while it loads, instead of function by function on the main one. Not a banner: Vite would put its preload
 * table above that.
 */
export const compileHintPlugin = (): Plugin => ({
  name: 'compile-hint',
  generateBundle: {
    order: 'post',
    handler(_, bundle) {
      for (const file of Object.values(bundle))
        if (file.type === 'chunk') file.code = `//# allFunctionsCalledOnLoad\n${file.code}`
    },
  },
})
