import { expect, test } from 'vitest'
import { buildPayload, emptyForm, mixPercents, readSavedMix, toOptions } from './form'

const options = toOptions([
  { id: 1, name: 'Moon', ttsVoice: 'moon' },
  { id: 2, name: 'Ink', voiceId: 'ink', voiceCode: 'unused' },
])

test.each([
  { weights: [50, 50, 50], percents: [34, 33, 33] },
  { weights: [80, 60], percents: [57, 43] },
  { weights: [1, 2, 3], percents: [17, 33, 50] },
  { weights: [0, 0, 0], percents: [34, 33, 33] },
  { weights: [0, 7], percents: [0, 100] },
])('the weights $weights share as $percents', ({ weights, percents }) => {
  expect(mixPercents(weights)).toEqual(percents)
})

test('a payload names voices by their codes, and only those of its mode', () => {
  const rows = ['2', '', '1'].map(voiceId => ({ voiceId, weight: 20 }))
  const form = { ...emptyForm(' Tea '), rows, singleVoice: '1', speed: 1.1500000001, volume: 0.1 + 0.2 }
  expect(buildPayload('', form, options)).toMatchObject({
    id: null,
    name: 'Tea',
    voiceId: '',
    speed: 1.15,
    volume: 0.3,
    timbreWeights: [
      { voiceId: 'ink', weight: 50 },
      { voiceId: 'moon', weight: 50 },
    ],
  })
  const single = buildPayload('9', { ...form, mode: 'single' }, options)
  expect(single).toMatchObject({ id: '9', voiceId: 'moon', timbreWeights: [] })
})

test.each([
  [
    { timbreWeights: '[{"voice_id":"ink","weight":0},{"voice_id":"gone","weight":9},{"voice_id":"moon"}]' },
    {
      rows: [
        { voiceId: '2', weight: 0 },
        { voiceId: '1', weight: 50 },
      ],
    },
  ],
  [{ timbreWeights: [{ voiceId: 'moon', weight: '140' }] }, { rows: [{ voiceId: '1', weight: 100 }] }],
  [
    { timbreWeights: '[broken', volume: 0 },
    { rows: [{ voiceId: '', weight: 50 }], volume: 0, speed: 1 },
  ],
  [
    { voiceMode: 'single', voiceId: 'ink' },
    { mode: 'single', singleVoice: '2' },
  ],
])('the saved mix %j is read into the form', (saved, form) => {
  expect(readSavedMix(saved, options)).toMatchObject(form)
})
