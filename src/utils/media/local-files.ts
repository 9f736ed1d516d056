import { getCurrentScope, onScopeDispose } from 'vue'

/** Gives local files an address, as long as the surrounding component or scope lives; then an empty one. */
export function useLocalFiles(): (file: Blob) => string {
  const scope = getCurrentScope()!
  const addresses: string[] = []
  onScopeDispose(() => addresses.forEach(address => URL.revokeObjectURL(address)))
  return file => {
    if (!scope.active) return ''
    const address = URL.createObjectURL(file)
    addresses.push(address)
    return address
  }
}
