/** A random UUID. Unlike `crypto.randomUUID`, it also works on an http origin. */
export const randomId = () =>
  'xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx'.replace(/[xy]/g, place => {
    const digit = crypto.getRandomValues(new Uint8Array(1))[0] % 16
    return (place === 'y' ? 8 + (digit % 4) : digit).toString(16)
  })
