/** kbit/s by the header's bitrate index, for MPEG 1 and for the lower sample rates. */
const bitrates = [
  [0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320],
  [0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160],
]
const sampleRates = [44_100, 48_000, 32_000]

export interface Mp3 {
  seconds: number
  sampleRate: number
  isMono: boolean
}

/** Parses the frame headers; undefined if the bytes are not MP3. */
export function readMp3(bytes: Uint8Array): Mp3 | undefined {
  let seconds = 0
  let form: Pick<Mp3, 'sampleRate' | 'isMono'> | undefined
  for (let at = 0; at + 4 <= bytes.length;) {
    const [sync, version, sizes, channels] = bytes.subarray(at, at + 4)
    // Eleven set bits, then "layer 3".
    if (sync !== 0xff || (version & 0xe6) !== 0xe2) return undefined
    const low = version & 0x08 ? 0 : 1 // half the samples in a frame
    const bitrate = bitrates[low][sizes >> 4]
    const sampleRate = sampleRates[(sizes >> 2) & 3] / [1, version & 0x10 ? 2 : 4][low]
    if (!bitrate || !sampleRate) return undefined
    form ??= { sampleRate, isMono: channels >> 6 === 3 }
    seconds += [1152, 576][low] / sampleRate
    at += Math.floor(([144, 72][low] * bitrate * 1000) / sampleRate) + ((sizes >> 1) & 1)
  }
  return form && { ...form, seconds }
}
