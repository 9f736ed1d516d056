import { readForChange } from '@/api/login'
import { useAppEvent } from '@/shell/events'
import { onPageShow, onPageUnload, storedUrlOf, usePage, type PageWork } from '@/shell/pages'
import { isSameStored, mergeEdits, withNewFields } from './edits'
import { askToDiscard, hasCopy, readCopies, writeCopy } from './unsaved-pages'

interface UnsavedWork<Data, Stored> {
  /** Everything that the user can enter, as JSON; undefined while there is nothing to edit, as during a load. */
  read: () => Data | undefined
  /** `read` as the service has it after a save, where a save leaves something out. */
  readSaved?: () => Data | undefined
  /**
   * Puts such data back into the page. The user's edits are what differs from `base`. Without `restore`, the work does
   * not outlive a reload.
   */
  restore?: (data: Data, base: Data) => void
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

  function giveBack(data: Data, base: string) {
    restore?.(data, JSON.parse(base) as Data)
    saved = base
  }

  function markSaved() {
    const isFirst = saved === undefined
    const now = JSON.stringify(readSaved())
    saved = now
    sent = undefined
    const copy = isFirst && readCopies()[storedUrlOf(page)]
    if (!copy) return dropOwnCopies()
    const base: unknown = JSON.parse(copy.base)
    // Without the fields that `read` leaves undefined. `now` itself is undefined if `read` returns nothing.
    const loaded: unknown = now && JSON.parse(now)
    const completeBase = JSON.stringify(withNewFields(base, loaded, copy.data))
    giveBack(withNewFields(copy.data, loaded, base) as Data, completeBase)
    // The page may have ignored it, as the work on another record.
    if (JSON.stringify(read()) === now) saved = now
  }

  /**
   * Call before a save of the whole record: shows it as the service has it now, with the user's edits over it. Rejects if
   * it could not be read, or if the user does not want to replace what another device has changed.
   */
  async function update() {
    const stored = await readForChange(latest!.fetch)
    // `latest.show` replaces the form, and by `markSaved` also `saved` and `sent`.
    const before = saved!
    const unanswered = sent
    const edited = JSON.stringify(read())
    latest!.show(stored)
    const now = JSON.stringify(read())
    // With nothing to merge, the user keeps their place on the page.
    if (now !== edited) {
      // What another device has changed stays unknown here, so that each save asks until the user has agreed.
      const base = isSameStored(JSON.parse(now), unanswered) ? now : before
      giveBack(JSON.parse(edited) as Data, base)
      giveBack(await mergeEdits<Data>(JSON.parse(base), JSON.parse(edited), JSON.parse(now)), now)
    }
    sent = JSON.parse(JSON.stringify(readSaved()))
  }

  return {
    isDirty,
    markSaved,
    update,
    /**
     * For a page that goes on to another record: whether what is unsaved may be dropped. Asks only if there is any. The
     * next `markSaved` gives back what a reload has interrupted on that record.
     */
    async mayDiscard() {
      const isAgreed = (await askToDiscard([page])) ?? true
      if (isAgreed) {
        dropOwnCopies()
        saved = undefined
      }
      return isAgreed
    },
  }
}
