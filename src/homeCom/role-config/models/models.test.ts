/*
 * Checks the pure functions behind the model settings: reading option lists, searching voices,
 * pairing memory settings with models, reading clip keys and judging wake words. Plain values go
 * in and come out, with no request or component.
 */
import { expect, test } from 'vitest'
import { readAudioIds } from './auditions'
import { chooseMemory, readMemory } from './memory'
import { searchVoices, toModelOptions, toVoiceOptions, type ModelOption } from './options'
import { isValidWakeWord } from './wake-word'

test('models are merged by id and sorted, and old field names are read', () => {
  // The ids 1 and '1' are one model, and the later entry wins. A multiplier of 1.001 rounds to 1
  // and is left blank like 0, while '1.256' becomes 'x1.26'. Either spelling of the plus field can
  // lock a model.
  const options = toModelOptions([
    { id: 1, modelName: 'replaced' },
    { id: 3, modelName: 'late', sort: 3, consume_multiplier: '1.256', isPlusOnly: 0, is_plus_only: 'TRUE' },
    { id: 2, modelName: 'plain', sort: 'x', consumeMultiplier: 1.001 },
    { id: '1', modelName: 'first', consumeMultiplier: 0 },
  ])
  expect(options.map(({ text, multiplier, isPlusOnly }) => [text, multiplier, isPlusOnly])).toEqual([
    ['first', '', false],
    ['plain', '', false],
    ['late', 'x1.26', true],
  ])
})

test.each([
  ['  ', ['Wren', 'Ivy', '月']],
  [' EN ', ['Wren', 'Ivy']],
])('the voice search "%s" looks at names and languages', (search, names) => {
  // 'Wren' matches 'en' by its name, 'Ivy' by its language 'English'.
  const voices = toVoiceOptions([
    { name: 'Wren' },
    { name: 'Ivy', language_type: ['中文', 'English'] },
    { name: '月' },
  ])
  expect(searchVoices(voices, search).map(({ text }) => text)).toEqual(names)
})

/**
 * 'none' is recognised by its code rather than its id, and 'plus' is the locked model.
 */
const memoryModels = (ids: string[]) => ({
  options: toModelOptions(
    ids.map(id => ({ id, modelCode: id === 'none' ? 'NoMem' : '', isPlusOnly: id === 'plus' })),
  ),
  isLocked: (option: ModelOption) => Boolean(option.isPlusOnly),
})
const all = ['none', 'plus', 'free']

// An unknown 5 or a null reads as 1. A no-memory model overrules a stored 2. A locked model is
// kept if it was stored, but is picked as a default only when no free one exists. With an empty
// list, the id alone decides.
test.each([
  [2, 'plus', all, { conf: 2, modelId: 'plus' }],
  [5, 'free', all, { conf: 1, modelId: 'free' }],
  [null, 'free', all, { conf: 1, modelId: 'free' }],
  [2, 'none', all, { conf: 0, modelId: 'none' }],
  ['0', 'free', all, { conf: 0, modelId: 'none' }],
  [0, 'free', ['free'], { conf: 0, modelId: '' }],
  [1, '', all, { conf: 1, modelId: 'free' }],
  [1, '', ['none', 'plus'], { conf: 1, modelId: 'plus' }],
  [1, 'Memory_nomem', [], { conf: 0, modelId: 'Memory_nomem' }],
])('the stored memory setting %j with model "%s" among %j', (conf, modelId, ids, memory) =>
  expect(readMemory(conf, modelId, memoryModels(ids))).toEqual(memory),
)

test('switching memory on replaces the no-memory model', () =>
  expect(chooseMemory(2, 'none', memoryModels(all))).toEqual({ conf: 2, modelId: 'free' }))

test.each([
  [{ audioIds: 'a, b,,c,d' }, ['a', 'b', 'c']],
  [{ audioIds: [null, 7], auditions: [{ key: 'x' }] }, ['', '7', '']],
  [{ audioIds: [], auditions: [{ key: '' }, { key: 5 }] }, ['5', '', '']],
])('the audition clips of %j', (record, keys) => expect(readAudioIds(record)).toEqual(keys))

// The valid word shows that extra spaces do no harm; three syllables, a capital, a hyphen or a
// Chinese character each make a word invalid.
test.each([
  [' tang tang  ni hao ', true],
  ['tang ni hao', false],
  ['Tang tang ni hao', false],
  ['tang-tang ni hao ya', false],
  ['糖 tang ni hao', false],
])('the wake word "%s" is valid: %s', (word, valid) => expect(isValidWakeWord(word)).toBe(valid))
