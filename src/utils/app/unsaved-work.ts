import { readStorage, removeStorage, writeStorage } from '@/platform/storage'
import { askConfirm, type ConfirmOptions } from '@/shell/dialogs'
import { useAppEvent } from '@/shell/events'
import { onPageUnload, runHooks, storedUrlOf, usePage, type Page } from '@/shell/pages'
import { t } from '@/texts'

/** Page URL → what was typed there when the app went to the background. It ends with the user's login. */
type Copies = Record<string, unknown>
const storageKey = 'unsavedWork'
const readCopies = () => Object(readStorage(storageKey)) as Copies
const hasCopy = (page: Page) => storedUrlOf(page) in readCopies()

function writeCopy(url: string, data?: unknown) {
  const { [url]: before, ...others } = readCopies()
  const copies = data === undefined ? others : { ...others, [url]: data }
  if (Object.keys(copies).length) writeStorage(storageKey, copies)
  else if (before !== undefined) removeStorage(storageKey)
}

interface UnsavedWork<Data> {
  /** Everything that the user can enter, as JSON; undefined while there is nothing to edit, as during a load. */
  read: () => Data | undefined
  /** Puts such data back into the page. Without it, the work does not outlive a reload. */
  restore?: (data: Data) => void
  /** Texts of the page's own for the question whether it may close. */
  question?: () => ConfirmOptions
}

const questions = new WeakMap<Page, () => ConfirmOptions>()

/**
 * Says that the calling page holds work which may be unsaved. The shell then asks before it closes the page, keeps the
 * page over a login, and gives the work back after a reload.
 *
 * Call `markSaved` when the page shows what the service has: after loading, or at once for an empty form, and after
 * each save. The first call gives back what a reload has interrupted.
 */
export function useUnsavedWork<Data>({ read, restore, question }: UnsavedWork<Data>) {
  const page = usePage()
  if (question) questions.set(page, question)
  let saved: string | undefined

  const isDirty = () => saved !== undefined && ![saved, undefined].includes(JSON.stringify(read()))
  function dropOwnCopies() {
    for (const url of [storedUrlOf(page), ...page.formerUrls]) writeCopy(url)
  }
  function writeOwnCopy() {
    if (saved === undefined || !restore) return
    dropOwnCopies()
    if (isDirty()) writeCopy(storedUrlOf(page), read())
  }

  // After a reload, the work is only in the copy until the page has loaded.
  page.hooks.unsaved.push(() => (saved === undefined ? hasCopy(page) : isDirty()))
  useAppEvent('app:hide', writeOwnCopy)
  addEventListener('pagehide', writeOwnCopy)
  onPageUnload(() => {
    removeEventListener('pagehide', writeOwnCopy)
    dropOwnCopies()
  })

  function markSaved() {
    const isFirst = saved === undefined
    saved = JSON.stringify(read())
    const copy = isFirst ? readCopies()[storedUrlOf(page)] : undefined
    if (copy !== undefined) restore?.(copy as Data)
    else dropOwnCopies()
  }
  return {
    isDirty,
    markSaved,
    /** For a page that goes on to another record: whether what is unsaved may be dropped. Asks only if there is any. */
    mayDiscard: async () => (await askToDiscard([page])) ?? true,
  }
}

/** Also for a page that has not been shown since a reload. */
export const holdsUnsavedWork = (page: Page): boolean =>
  page.hooks.unsaved.some(isDirty => isDirty()) || (!page.component && hasCopy(page))

/** Asks whether these pages may close; undefined if none of them holds unsaved work. */
export function askToDiscard(pages: Page[]): Promise<boolean> | undefined {
  const unsaved = pages.filter(holdsUnsavedWork)
  return unsaved.length ? confirmDiscarding(unsaved, pages) : undefined
}

async function confirmDiscarding(unsaved: Page[], pages: Page[]): Promise<boolean> {
  const titles = unsaved.map(({ record }) => t(record.title)).join(' · ')
  const isAgreed = await askConfirm({
    tone: 'danger',
    title: t('common.unsavedTitle'),
    content: t('common.unsavedContent', { page: titles }),
    cancelText: t('common.unsavedKeep'),
    confirmText: t('common.unsavedDiscard'),
    maskClosable: true,
    ...(unsaved.length === 1 && questions.get(unsaved[0])?.()),
  })
  if (isAgreed) for (const { hooks } of pages) runHooks(hooks.discard)
  return isAgreed
}
