import { onScopeDispose } from 'vue'

/** Gives local files an address, as long as the surrounding component or scope lives. */
export function useLocalFiles(): (file: Blob) => string {
  const addresses: string[] = []
  onScopeDispose(() => addresses.forEach(address => URL.revokeObjectURL(address)))
  return file => {
    const address = URL.createObjectURL(file)
    addresses.push(address)
    return address
  }
}
