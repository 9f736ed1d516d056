import type { Plugin } from 'postcss'

/**
 * Lets a text with an ellipsis lose its end in every script: an Arabic or Hebrew name would lose its beginning. The
 * text's direction then follows its content, and its alignment does not.
 */
export const ellipsisPlugin = (): Plugin => ({
  postcssPlugin: 'ellipsis',
  Once(root) {
    root.walkDecls('text-overflow', declaration => {
      // First in the rule, whose own alignment wins.
      declaration.parent!.prepend(
        declaration.clone({ prop: 'unicode-bidi', value: 'plaintext' }),
        declaration.clone({ prop: 'text-align', value: '-webkit-match-parent' }),
      )
    })
  },
})
