const wide = /[\u3000-\u30ff\u3400-\u4dbf\u4e00-\u9fff\uac00-\ud7af\uf900-\ufaff\uff00-\uffef]/

/** A CJK or full-width character counts one, any other half; rounded up. */
export const displayWidth = (text: string) =>
  Math.ceil([...text].reduce((sum, character) => sum + (wide.test(character) ? 1 : 0.5), 0))
