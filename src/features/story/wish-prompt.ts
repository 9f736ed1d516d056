/** Puts the wish, or without one the hint, in every "{{wish}}" of a prompt for an outside AI tool. */
export const fillWishPrompt = (prompt = '', wish = '', hint = '') =>
  prompt.replaceAll('{{wish}}', () => wish.trim() || hint)
