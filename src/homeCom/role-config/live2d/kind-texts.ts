/**
 * Gives the text keys for each of the two kinds.
 */
export const kindTexts = {
  expressions: { name: 'roleConfig.live2d.expression', title: 'roleConfig.live2d.titleExpression' },
  motions: { name: 'roleConfig.live2d.motion', title: 'roleConfig.live2d.titleMotion' },
} as const
