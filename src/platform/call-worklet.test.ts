/*
 * Runs the call worklet without an audio thread. Stubbed globals let the module load and hand over
 * its processor class; the tests then feed samples to its port, step `process` by hand and compare
 * what is played and sent.
 */
import { expect, test, vi } from 'vitest'

/** Steps the audio worklet by hand: 4 samples a step, frames of 6, a delay of 8. */
async function openWorklet() {
  let Processor!: new (options: object) => {
    process(inputs: Float32Array[][], outputs: Float32Array[][]): void
  }
  const port = {
    sent: [] as { frame: ArrayBuffer; level: number }[],
    onmessage: (_event: object) => {},
    postMessage: (data: { frame: ArrayBuffer; level: number }): number => port.sent.push(data),
  }
  vi.stubGlobal(
    'AudioWorkletProcessor',
    class {
      port = port
    },
  )
  vi.stubGlobal('registerProcessor', (_name: string, processor: typeof Processor) => (Processor = processor))
  // The module registers its class while it loads, so the stubs come first. Without this reset the
  // second test would get the cached module, and `Processor` would stay unset.
  vi.resetModules()
  await import('./call-worklet')
  const processor = new Processor({ processorOptions: { frameLength: 6, delay: 8 } })
  return {
    sent: port.sent,
    receive: (...samples: number[]) =>
      port.onmessage({ data: Int16Array.from(samples, s => s * 32768).buffer }),
    step(...microphone: number[]) {
      const speaker = new Float32Array(4)
      processor.process([microphone.length ? [Float32Array.from(microphone)] : []], [[speaker]])
      return [...speaker]
    },
  }
}

test('the microphone goes out in frames of 16-bit samples', async () => {
  const { sent, step } = await openWorklet()
  step()
  step(0, 0.5, 1, 2)
  step(-1, -2, 0, 0.25)
  // 0.5 * 32767 = 16383.5 is cut to 16383, and 2 is clamped to 1. The last two samples stay in an
  // unfinished frame.
  expect(sent.map(({ frame }) => [...new Int16Array(frame)])).toEqual([
    [0, 16383, 32767, 32767, -32767, -32767],
  ])
})

test('received audio is buffered and then played without gaps, also after a silence', async () => {
  const { sent, receive, step } = await openWorklet()
  const silence = [0, 0, 0, 0]
  receive(0.125, 0.25, 0.375)
  receive()
  expect([step(), step()]).toEqual([silence, silence])
  receive(0.5, 0.625, 0.75)
  expect([step(), step()]).toEqual([
    [0.125, 0.25, 0.375, 0.5],
    [0.625, 0.75, 0, 0],
  ])
  // The queue has run empty, so the delay of 8 samples, two steps, starts again.
  receive(0.5)
  expect([step(1, 1, 1, 1), step(1, 1, 1, 1), step()]).toEqual([silence, silence, [0.5, 0, 0, 0]])
  expect(sent[0].level).toBe(0.75)
})
