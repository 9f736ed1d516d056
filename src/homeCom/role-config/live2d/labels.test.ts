/*
 * Runs manifests of several shapes through the option builder, then checks how labels are assigned
 * and how they survive a change of model. Labels are matched by file and place, so the cases vary
 * folders, groups and indexes.
 */
import { expect, test } from 'vitest'
import { normalizeLive2dActionMap } from '@/features/live2d/action-map'
import { buildLive2dOptions, cleanLive2dActionMap, labelOf, withLabel } from './labels'

test.each([
  [
    { motions: { Idle: ['m/a.motion3.json', { File: 'm/b.json' }], Tap: [] } },
    [
      ['a', '', { group: 'Idle', index: 0 }],
      ['b', '', { index: 1 }],
      ['Tap', '', { file: '' }],
    ],
  ],
  [
    { motions: [null, { name: 'wave', motion: 'm/hand.motion3.json' }] },
    [['wave', 'hand.motion3.json', { index: 1 }]],
  ],
  [
    { expressions: [{ name: 'smile', file: '/get?sig=1&objectPath=exp%2FA.exp3.json' }, 'A'] },
    [['A', '', { internalName: 'smile', file: 'exp/A.exp3.json' }]],
  ],
  [{ expressions: { shy: {} } }, [['shy', '', { internalName: 'shy' }]]],
])('the options of %j', (manifest, expected) => {
  const options = Object.values(buildLive2dOptions(manifest)).flat()
  expect(options.map(({ name, tag, target }) => [name, tag, target])).toMatchObject(expected)
})

test('a label names one target, and a target has one label', () => {
  const [one, other] = buildLive2dOptions({ expressions: ['a', 'b'] }).expressions
  // Broken JSON still gives a map that can take labels.
  let map = withLabel(normalizeLive2dActionMap('{broken'), one, 'Happy')
  // The second call takes 'Happy' from `one` and replaces 'Sad', since the text is trimmed before
  // it is stored.
  map = withLabel(withLabel(map, other, 'Sad'), other, ' Happy ')
  expect([labelOf(map, one), labelOf(map, other)]).toEqual(['', 'Happy'])
  // A blank text removes the label.
  expect(withLabel(map, other, ' ').expressions).toEqual({})
})

test('of two files with one name, a label keeps its own', () => {
  const wave = (file: string, index: number) => ({ file, group: 'Idle', index, internalName: 'wave' })
  const read = (folder: string) =>
    buildLive2dOptions({ motions: { Idle: [`${folder}/a/wave.json`, `${folder}/b/wave.json`] } })
  const map = normalizeLive2dActionMap({ motions: { Hi: wave('x/b/wave.json', 1) } })
  // The same path and place score 5, against 2 for the other folder's file.
  expect(cleanLive2dActionMap(map, read('x')).motions).toMatchObject({ Hi: wave('x/b/wave.json', 1) })
  // Both files now match by name only, scoring 2 each, and the equal place adds 1 to the second.
  expect(cleanLive2dActionMap(map, read('new')).motions).toMatchObject({ Hi: wave('new/b/wave.json', 1) })

  const [first, second] = read('x').motions
  const both = withLabel(withLabel(normalizeLive2dActionMap({}), first, 'Hi'), second, 'Bye')
  expect([labelOf(both, first), labelOf(both, second)]).toEqual(['Hi', 'Bye'])
})

test('labels follow their file into a new package, or are dropped', () => {
  const map = normalizeLive2dActionMap({
    motions: { Hi: { file: 'old/wave.motion3.json' }, Gone: { file: 'x' } },
  })
  // 'wave' scores 2 by its file name though folder and place differ; 'x' scores 0 and its label
  // goes.
  const options = buildLive2dOptions({ motions: { Greet: ['nod.json', 'new/wave.json'] } })
  expect(cleanLive2dActionMap(map, options).motions).toEqual({
    Hi: { type: 'motion', internalName: 'wave', group: 'Greet', index: 1, file: 'new/wave.json' },
  })
})
