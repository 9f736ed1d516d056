import { currentCall } from '@/features/call/current-call'
import { readStorage, writeStorage } from '@/platform/storage'
import { pageLoading, topPage } from '@/shell/pages'
import { isIgnoredLoadFailure } from '@/shell/quiet-load'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'

const reloadPauseMs = 60_000

/** Whether a reload would bring the missing code: the server has it, or a new version without it. */
async function wouldReloadHelp(error: unknown): Promise<boolean> {
  try {
    const response = await fetch(location.pathname, { cache: 'reload' }) // also replaces a cached index.html
    const script = document.querySelector('script[type=module]')?.getAttribute('src') ?? ''
    const isNewVersion = !(await response.text()).includes(script)
    const [url] = /https?:\S+\.js/.exec(String((error as Error | undefined)?.message)) ?? [] // not in every browser
    return response.ok && (isNewVersion || !url || (await fetch(url, { cache: 'reload' })).ok)
  } catch {
    return false
  }
}

/**
 * A chunk did not load. A new deploy may have removed it, and browsers remember a failed import until the next reload,
 * for which a web view has no button. So the app reloads itself: once, and not in a call or while that would not help.
 * Unsaved work is kept, see `useUnsavedWork`.
 */
export async function recoverFromLoadFailure(error: unknown, prepareReload?: () => Promise<unknown>) {
  if (topPage()) showToast(t('common.networkError'), { icon: 'error' }) // at the start, index.html says it
  const sinceReload = Math.abs(Date.now() - Number(readStorage('codeReloadedAt') ?? 0))
  if (sinceReload < reloadPauseMs || currentCall.value || !(await wouldReloadHelp(error))) return
  writeStorage('codeReloadedAt', Date.now())
  await prepareReload?.()
  location.reload()
}

/** Covers every `import()` but a page's, which the page stack reports itself, and those that nobody waits for. */
export function watchLoadFailures() {
  addEventListener('vite:preloadError', ({ payload: error }) => {
    // A task later, because the caller of `import()` gets the error after this event.
    if (!pageLoading.value) setTimeout(() => isIgnoredLoadFailure(error) || recoverFromLoadFailure(error))
  })
}
