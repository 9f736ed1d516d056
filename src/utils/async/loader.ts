import { getCurrentScope, onScopeDispose, proxyRefs, ref, shallowRef, type Ref } from 'vue'
import { describeError } from '@/platform/log'

interface LoaderOptions<Data> {
  /** Called for the latest request only. */
  onData?: (data: Data) => void
  /** Called for the latest request only. */
  onError?: (error: unknown) => void
}

/**
 * Loads one value. Only the latest request counts: older responses are dropped, and so is whatever arrives after the
 * surrounding component or scope has ended. `data` keeps its value during a reload and after a failure.
 */
export function useLoader<Data, Args extends unknown[] = []>(
  request: (...args: Args) => Promise<Data>,
  { onData, onError }: LoaderOptions<Data> = {},
) {
  const scope = getCurrentScope()!
  const data = ref() as Ref<Data | undefined>
  const loading = ref(false)
  const failed = ref(false)
  const error = shallowRef<unknown>()
  let latest = 0

  /** Drops the response of the running request. */
  function cancel() {
    latest++
    loading.value = false
  }
  onScopeDispose(cancel)

  /** A failed request does not reject: it sets `failed` and `error`. */
  async function load(...args: Args): Promise<void> {
    if (!scope.active) return
    const id = ++latest
    loading.value = true
    failed.value = false
    error.value = undefined
    let result: Data
    try {
      result = await request(...args)
    } catch (cause) {
      if (id !== latest) return
      loading.value = false
      failed.value = true
      error.value = cause
      return onError?.(cause)
    }
    if (id !== latest) return
    loading.value = false
    try {
      data.value = result
      onData?.(result)
    } catch (cause) {
      // Most likely the service sent something unexpected. The page would otherwise wait for ever.
      console.error('[loader] the response could not be used', describeError(cause))
      failed.value = true
      error.value = cause
      onError?.(cause)
    }
  }

  return proxyRefs({ data, loading, failed, error, load, cancel })
}
