/** Sound as an address that a player takes, until it is released; empty for no sound. */
export const writeAudioTempFile = (bytes: Uint8Array<ArrayBuffer>, type = 'audio/mpeg'): string =>
  bytes.length ? URL.createObjectURL(new Blob([bytes], { type })) : ''

/** Frees the sound; any other address is left alone. */
export const releaseAudioTempFile = (url: string) => URL.revokeObjectURL(url)
