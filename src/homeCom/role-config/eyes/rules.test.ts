import { describe, expect, test } from 'vitest'
import { buildHighlightConfig, defaultEffects, effectFields, readEffects } from './editor/effects'
import { filterItems, gifItem, inlineEyePresets, presetItem, systemPresetCategories } from './presets/items'
import {
  buildEyePayload,
  emptyEye,
  mirroredPlacement,
  readEye,
  rotationTowards,
  withinBounds,
} from './editor/placement'

describe('placement', () => {
  test.each([
    { scale: 0.1, kept: 0.3, bound: 110.4 },
    { scale: 0, kept: 1, bound: 88 },
    { scale: 2.449, kept: 2.449, bound: 41.634 },
    { scale: 3, kept: 3, bound: 78 },
    { scale: 9, kept: 5, bound: 210 },
  ])('at scale $scale each axis stops at $bound', ({ scale, kept, bound }) => {
    expect(withinBounds({ x: 500, y: -500, scale })).toEqual({
      x: expect.closeTo(bound, 5),
      y: expect.closeTo(-bound, 5),
      scale: kept,
    })
  })

  test.each([
    [100, 0, 90],
    [0, 100, 180],
    [-100, 0, 270],
    [-0.5, -100, 0],
  ])('the handle at (%d, %d) gives %d°', (x, y, degrees) => expect(rotationTowards(x, y)).toBe(degrees))

  test.each([
    [
      { x: 30, rotation: 30 },
      { x: -30, rotation: 330 },
    ],
    [
      { x: 0, rotation: 0 },
      { x: 0, rotation: 0 },
    ],
  ])('%o mirrors to %o', (from, to) => {
    expect(mirroredPlacement({ y: 5, scale: 2, ...from })).toEqual({ y: 5, scale: 2, ...to })
  })

  test.each([
    ['not an object', {}],
    [{ x: 'left', scale: -2, rotation: -30, scleraColor: {} }, { rotation: 330 }],
    [{ presetId: 7, positioningImageUrl: 'drawn.png' }, { preset: '7' }],
    [
      { imageUrl: 'own.png', animId: 3 },
      { animId: '3', image: { path: 'own.png' } },
    ],
  ])('reads the stored eye %o', (stored, changes) => {
    expect(readEye(stored)).toMatchObject({ ...emptyEye, ...changes })
  })

  test('a stored offset beyond the bound is clamped only when it is saved', () => {
    const eye = readEye({ x: 100 })
    expect(eye.x).toBe(100)
    expect(buildEyePayload(eye, '')).toMatchObject({ x: 88, cleared: true })
  })
})

describe('effects', () => {
  const read = (record: object) => readEffects(record, defaultEffects())

  test('a highlight that is off keeps its shape through a save and a load', () => {
    const highlight = {
      enabled: false,
      shape: 'doubleStar',
      color: '#FFC4D6',
      pos: { x: 100, y: -100 },
    } as const
    const highlightConfig = buildHighlightConfig(highlight)
    expect(highlightConfig).toBe(
      '{"enabled":false,"mode":"none","shape":"star","anchor":"iris","points":8,"intensity":1,"speed":1,' +
        '"color":"#FFC4D6","pos":[100,-100],"second":{"pos":[14,12],"scale":0.62,"intensity":0.85}}',
    )
    expect(read({ highlightConfig }).highlight).toEqual(highlight)
  })

  test.each([
    [{ shape: 'star', second: { scale: 0 } }, 'star'],
    [{ shape: 'heart', second: { scale: 0.62 } }, 'heart'],
    [{ shape: 'square' }, 'ripple'],
  ])('%o selects the shape %s', (highlightConfig, shape) => {
    expect(read({ highlightConfig }).highlight.shape).toBe(shape)
  })

  test('malformed fields keep their values, and only an absent switch is on by default', () => {
    const record = { gazeEnabled: '0', gazeMode: 'up', blinkLidColor: '#FFF', highlightConfig: '{broken' }
    expect(effectFields(read(record))).toEqual({ ...effectFields(defaultEffects()), gazeEnabled: false })
  })
})

describe('library', () => {
  const items = [
    gifItem({ id: 1 }),
    presetItem({ id: 1, name: 'Amber Cat', category: ' Glass ' }),
    presetItem({ id: 2, name: 'Amber Dusk', category: 'Aurora', isPlusOnly: 1 }),
    presetItem({ id: 3, name: 'Odd', category: 'GIF' }),
    presetItem({ id: 4, name: 'Own amber', category: 'Glass', isMine: true }),
    presetItem({ id: 5, name: 'Own', category: 'private', isMine: true }),
  ]

  test('own items and GIFs add no category', () => {
    expect(systemPresetCategories(items)).toEqual(['Glass', 'Aurora'])
  })

  test.each([
    ['all', ' AMB ', ['Amber Cat', 'Amber Dusk', 'Own amber']],
    ['cat:Glass', '', ['Amber Cat']],
    ['mine', 'amb', ['Own amber']],
    ['gif', '', ['GIF']],
    ['plus', '', ['Amber Dusk']],
  ] as const)('the tab %s with the keyword "%s"', (tab, keyword, names) => {
    expect(filterItems(items, tab, keyword).map(item => item.name)).toEqual(names)
  })

  test('the row shows own items first and ends after 14', () => {
    const row = inlineEyePresets([...items, ...items, ...items])
    expect(row).toHaveLength(14)
    expect(row.findIndex(item => !item.isMine)).toBe(6)
  })
})
