import { getCurrentScope, onScopeDispose } from 'vue'

/** Returns a function that creates object URLs. They are revoked when the scope ends; after that it returns ''. */
export function useLocalFiles(): (file: Blob) => string {
  const scope = getCurrentScope()!
  const urls: string[] = []
  onScopeDispose(() => urls.forEach(url => URL.revokeObjectURL(url)))
  return file => {
    if (!scope.active) return ''
    const url = URL.createObjectURL(file)
    urls.push(url)
    return url
  }
}
