import { expect, test } from 'vitest'
import type { AvatarComponentRecord } from '@/api/modules/avatar'
import { configurePart, initialConfig, selectedOptionKey, variantOptions } from './configuration'
import { isTextureResource, normalizePart, slotOf } from './part'

function configured(record: AvatarComponentRecord) {
  const part = normalizePart(record)
  return configurePart(part, initialConfig(part))
}

const variants = [
  { code: '#111111，#222222', fileUrl: 'a.glb' },
  { code: 'ec6e40', fileUrl: 'b.glb' },
]

test.each<[string, AvatarComponentRecord, object]>([
  ['no fields', {}, { functionType: 1, selectedMaskMode: 'both', appliedColor: '' }],
  [
    'broken parameters',
    { functionType: '5', componentParams: '{', variants },
    { functionType: 5, fileUrl: 'a.glb' },
  ],
  [
    'newer parameters',
    {
      componentParams: '{"selectedColor":"#FFDCB5","maskUrl":"m.png"}',
      newComponentParams: { selectedColor: '#AB9394' },
    },
    { selectedColor: '#AB9394', maskUrl: 'm.png' },
  ],
  [
    'only a saved colour',
    { variants, appliedColor: 'warm, ec6e40' },
    { fileUrl: 'b.glb', appliedColor: '#EC6E40' },
  ],
  [
    'one entry of a code',
    { variants: [...variants].reverse(), variantCode: '#222222' },
    { fileUrl: 'a.glb' },
  ],
  ['an unlisted own variant', { variants, variant: { fileUrl: 'own.glb' } }, { fileUrl: 'own.glb' }],
  ['a first tint', { functionType: 2, variant: variants[1] }, { selectedColor: '#EC6E40' }],
  ['no first tint', { functionType: 3, variant: variants[1] }, { selectedColor: '' }],
  [
    'colours in its settings',
    { functionType: 4, functionConfig: '{"code":"#333333,#444444"}' },
    { appliedColor: '#333333' },
  ],
  ['broken settings', { functionType: 4, functionConfig: '{' }, { appliedColor: '' }],
  ['only a template', { functionType: 6, variant: { fileUrl: 'face.psd' } }, { fileUrl: '' }],
])('reads a record with %s', (_, record, expected) => {
  expect(configured(record)).toMatchObject(expected)
})

test('a colour list gives one option for each colour, a body one for each variant', () => {
  const keys = (record: AvatarComponentRecord) => variantOptions(configured(record)).map(({ key }) => key)
  const second = '#111111，#222222__#222222'
  expect(keys({ functionType: 4, variants })).toEqual([
    '#111111，#222222__#111111',
    second,
    'ec6e40__#EC6E40',
  ])
  expect(keys({ category: '素体', variants })).toEqual(['#111111，#222222', 'ec6e40'])
  expect(selectedOptionKey(configured({ functionType: 4, variants }))).toBe('')
  expect(
    selectedOptionKey(
      configured({ functionType: 4, variants, variantCode: variants[0].code, selectedColor: '#222222' }),
    ),
  ).toBe(second)
})

test.each([
  [{ category: '素体', subCategory: '六分' }, '素体'],
  [{ category: '头部', subCategory: '眉眼', childSubCategory: '眼珠' }, '头部-眼珠'],
  [{ name: '披风' }, 'default-披风'],
])('%j takes the slot %s', (record, slot) => {
  expect(slotOf(normalizePart(record))).toBe(slot)
})

test.each([
  ['/a/b.PNG?v=2', true],
  ['/oss/image?objectPath=a%2Fb.webp', true],
  ['/oss/image?objectPath=%E0%A4%A.jpg', true],
  ['/oss/image?objectPath=a%2Fb.glb&thumb=c.png', false],
  ['', false],
])('whether "%s" is a texture', (url, expected) => {
  expect(isTextureResource(url)).toBe(expected)
})
