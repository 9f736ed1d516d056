const startsWith = (bytes: Uint8Array, text: string, at = 0) =>
  [...text].every((letter, index) => bytes[at + index] === letter.charCodeAt(0))

/** Removes the trailing ID3v1 tag and padding from an mp3 chunk, and optionally the leading ID3v2 tag. */
export function stripMp3ContainerNoise(bytes: Uint8Array<ArrayBuffer>, stripId3v2: boolean) {
  let start = 0
  let end = bytes.length
  if (stripId3v2 && end >= 10 && startsWith(bytes, 'ID3')) {
    const size = bytes.subarray(6, 10).reduce((sum, byte) => (sum << 7) | (byte & 0x7f), 0)
    const footer = bytes[5] & 0x10 ? 10 : 0
    start = Math.min(end, 10 + size + footer)
  }
  if (end - start >= 128 && startsWith(bytes, 'TAG', end - 128)) end -= 128
  while (start < end && !bytes[start]) start++
  while (end > start && !bytes[end - 1]) end--
  return bytes.subarray(start, end)
}
