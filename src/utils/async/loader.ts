import { getCurrentScope, onScopeDispose, proxyRefs, ref, shallowRef, type Ref } from 'vue'
import { isLoginMissing, isSettled } from '@/api/errors'
import { requireLogin } from '@/api/login'
import { describeError } from '@/platform/log'
import { useAppEvent } from '@/shell/events'
import { userStore } from '@/store/user'

interface LoaderOptions<Data> {
  /** Called for the latest request only. */
  onData?: (data: Data) => void
  /** Called for the latest request only. */
  onError?: (error: unknown) => void
}

/**
 * Loads one value. Only the latest request counts: older responses are dropped, and so is whatever arrives after the
 * surrounding component or scope has ended. `data` keeps its value during a reload and after a failure. What failed
 * because the login has expired loads again after the next one.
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
  let latestArgs: Args
  /** The latest load failed because the login has expired, and not because the user has declined a new one. */
  let needsLogin = false

  /** Drops the response of the running request. */
  function cancel() {
    latest++
    loading.value = needsLogin = false
  }
  onScopeDispose(cancel)

  /** A failed request does not reject: it sets `failed` and `error`. */
  async function load(...args: Args): Promise<void> {
    if (!scope.active) return
    const id = ++latest
    latestArgs = args
    loading.value = true
    failed.value = needsLogin = false
    error.value = undefined
    let result: Data
    try {
      result = await request(...args)
    } catch (cause) {
      if (id !== latest) return
      loading.value = false
      failed.value = true
      error.value = cause
      needsLogin = userStore.state.isExpired && isLoginMissing(cause) && !isSettled(cause)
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

  const loadAgain = () => load(...latestArgs)
  useAppEvent('user-login', () => needsLogin && void loadAgain())

  /** For "retry": repeats the latest load, after a login if it failed for lack of that. */
  async function retry(): Promise<void> {
    const isRepeatable = !isLoginMissing(error.value) || (await requireLogin())
    if (isRepeatable && failed.value) await loadAgain()
  }

  return proxyRefs({ data, loading, failed, error, load, retry, cancel })
}
