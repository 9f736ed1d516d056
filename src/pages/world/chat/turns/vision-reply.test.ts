/*
 * Checks how the text and the audio are found in a vision reply whose shape varies. Text may be
 * nested or sit under several names, and audio may be base64, a data URL, a number list or a
 * serialized buffer.
 */
import { expect, test } from 'vitest'
import { extractVisionAnswer, extractVisionSound } from './vision-reply'

test.each([
  ['a cat', 'a cat'],
  [{ description: 'a cat' }, 'a cat'],
  [{ response: '', answer: { content: 'a cat' }, message: 'ok' }, 'a cat'],
  [{ text: 7 }, ''],
  [{ imageUrl: 'x' }, ''],
  [null, ''],
])('%j has the text "%s"', (reply, answer) => {
  expect(extractVisionAnswer(reply)).toBe(answer)
})

// Numbers wrap to a byte, so 300 becomes 300 - 256 = 44. Missing audio and empty audio both count
// as an empty list here.
test.each([
  [{ replyAudioFrame: '+/8A' }, [251, 255, 0]],
  [{ audio_frame: ' -_\n8A= ' }, [251, 255, 0]],
  [{ audioFrame: 'data:audio/mpeg;name=a,b;base64,AQI=' }, [1, 2]],
  [{ audioFrame: [1, 2, 300] }, [1, 2, 44]],
  [{ audioFrame: ' [1, 2, 300] ' }, [1, 2, 44]],
  [{ audioFrame: { type: 'Buffer', data: [1, 2] } }, [1, 2]],
  [{ audioFrame: 'no sound!' }, []],
  [{ audioFrame: '[1, 2' }, []],
  [{ audioFrame: '  ' }, []],
  [{ text: 'a cat' }, []],
  ['a cat', []],
])('%j has the audio %j', (reply, bytes) => {
  expect([...(extractVisionSound(reply) ?? [])]).toEqual(bytes)
})
