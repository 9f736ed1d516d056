import { inject } from 'vue'
import { readForChange } from '@/api/login'
import { tabStorage } from '@/platform/storage'
import { askConfirm } from '@/shell/dialogs'
import { useAppEvent } from '@/shell/events'
import {
  onPageShow,
  onPageUnload,
  pageKey,
  storedUrlOf,
  usePage,
  type Page,
  type PageWork,
} from '@/shell/pages'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { isSameStored, mergeEdits, withNewFields } from './edits'

/** The work on a page when the app went to the background. */
interface Copy {
  /** What was typed. */
  data: unknown
  /** What the page had loaded, as JSON. */
  base: string
  /** What it had sent without an answer. */
  sent: { value?: unknown }[]
}

/** Holds the copies by page URL. The next user must not find them. */
const storageKey = 'unsavedWork'
/** Without what an older build has stored in another form. */
function readCopies(): Partial<Record<string, Copy>> {
  const { user, pages } = Object(tabStorage.read(storageKey))
  if (user !== userStore.storageId()) return {}
  const copies = Object.entries<Copy | null>(Object(pages))
  return Object.fromEntries(copies.filter(([, copy]) => Array.isArray(copy?.sent))) as Record<string, Copy>
}
const hasCopy = (page: Page) => storedUrlOf(page) in readCopies()

/** Removes the copy when there is none to write. */
function writeCopy(url: string, copy?: Copy) {
  const { [url]: before, ...others } = readCopies()
  const pages = copy ? { ...others, [url]: copy } : others
  if (Object.keys(pages).length) tabStorage.write(storageKey, { user: userStore.storageId(), pages })
  else if (before) tabStorage.remove(storageKey)
}

/**
 * Returns a record whose `value` is what the calling page has sent and has no answer to. After a reload it is given back
 * together with the page's unsaved work. The order of the calls tells one record from the next.
 */
export function useSentRecord<Sent extends { value?: unknown }>(): Partial<Sent> {
  const page = inject(pageKey, undefined)
  if (!page) return {}
  const kept = readCopies()[storedUrlOf(page)]?.sent[page.sent.length]
  const sent = (kept ?? {}) as Partial<Sent>
  page.sent.push(sent)
  return sent
}

interface UnsavedWork<Data, Stored> {
  /** Everything that the user can enter, as JSON; undefined while there is nothing to edit, as during a load. */
  read: () => Data | undefined
  /** `read` as the service has it after a save, where a save leaves something out. */
  readSaved?: () => Data | undefined
  /** Puts such data back into the page. Without it, the work does not outlive a reload. */
  restore?: (data: Data) => void
  /** Texts of the page's own for the question whether it may close. */
  question?: PageWork['question']
  /** The user has agreed to lose the work. */
  discard?: PageWork['discard']
  /**
   * For a record that is saved as a whole: reads it, and shows it as after the first load. The page then follows what
   * another device has saved, also by `update`.
   */
  latest?: { fetch: () => Promise<Stored>; show: (stored: Stored) => void }
}

/**
 * Says that the calling page holds work which may be unsaved. The shell then asks before it closes the page, keeps the
 * page over a login, and gives the work back after a reload.
 *
 * Call `markSaved` when the page shows what the service has: after loading, or at once for an empty form, and after
 * each save. The first call gives back what a reload has interrupted.
 */
export function useUnsavedWork<Data, Stored = never>({
  read,
  readSaved = read,
  restore,
  question,
  discard,
  latest,
}: UnsavedWork<Data, Stored>) {
  const page = usePage()
  /** What the edits are compared with, as JSON. */
  let saved: string | undefined
  /** What a save has sent and got no answer to, as the service may have it. */
  let sent: unknown

  const isDirty = () => saved !== undefined && ![saved, undefined].includes(JSON.stringify(read()))
  function dropOwnCopies() {
    for (const url of [storedUrlOf(page), ...page.formerUrls]) writeCopy(url)
  }
  function writeOwnCopy() {
    if (saved === undefined || !restore) return
    dropOwnCopies()
    const data = read()
    // An empty form has nothing that could be sent again.
    const isUnanswered = !!data && page.sent.some(({ value }) => value)
    if (isDirty() || isUnanswered) writeCopy(storedUrlOf(page), { data, base: saved, sent: page.sent })
  }

  // After a reload, the work is only in the copy until the page has loaded.
  page.works.push({ isUnsaved: () => (saved === undefined ? hasCopy(page) : isDirty()), question, discard })
  useAppEvent('app:hide', writeOwnCopy)
  addEventListener('pagehide', writeOwnCopy)
  onPageUnload(() => {
    removeEventListener('pagehide', writeOwnCopy)
    dropOwnCopies()
  })
  onPageShow(async () => {
    const before = saved
    if (!latest || before === undefined || isDirty()) return
    const stored = await latest.fetch().catch(() => undefined)
    // The response may be older than a save that has ended meanwhile.
    if (stored !== undefined && saved === before && !isDirty()) latest.show(stored)
  })

  function markSaved() {
    const isFirst = saved === undefined
    const now = readSaved()
    saved = JSON.stringify(now)
    sent = undefined
    const copy = isFirst && readCopies()[storedUrlOf(page)]
    if (!copy) return dropOwnCopies()
    const base: unknown = JSON.parse(copy.base)
    const completeBase = JSON.stringify(withNewFields(base, now, copy.data))
    restore?.(withNewFields(copy.data, now, base) as Data)
    saved = completeBase
  }

  /**
   * Call before a save of the whole record: shows it as the service has it now, with the user's edits over it. Rejects if
   * it could not be read, or if the user does not want to replace what another device has changed.
   */
  async function update() {
    const stored = await readForChange(latest!.fetch)
    // `latest.show` replaces the form, and by `markSaved` also `saved` and `sent`.
    const [before, edited, unanswered] = [saved!, JSON.stringify(read()), sent]
    latest!.show(stored)
    const now = JSON.stringify(read())
    // With nothing to merge, the user keeps their place on the page.
    if (now !== edited) {
      restore!(JSON.parse(edited) as Data)
      // What another device has changed stays unknown here, so that each save asks until the user has agreed.
      saved = isSameStored(JSON.parse(now), unanswered) ? now : before
      restore!(await mergeEdits<Data>(JSON.parse(saved), JSON.parse(edited), JSON.parse(now)))
      saved = now
    }
    sent = JSON.parse(JSON.stringify(readSaved()))
  }

  return {
    isDirty,
    markSaved,
    update,
    /** For a page that goes on to another record: whether what is unsaved may be dropped. Asks only if there is any. */
    mayDiscard: async () => (await askToDiscard([page])) ?? true,
  }
}

/** Also for a page that has not been shown since a reload. */
export const holdsUnsavedWork = (page: Page): boolean =>
  page.works.some(({ isUnsaved }) => isUnsaved()) || (!page.component && hasCopy(page))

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
    ...(unsaved.length === 1 && unsaved[0].works.find(({ question }) => question)?.question!()),
  })
  if (isAgreed) for (const { discard } of pages.flatMap(({ works }) => works)) discard?.()
  return isAgreed
}
