import { inject } from 'vue'
import { tabStorage } from '@/platform/storage'
import { pageKey, storedUrlOf, type Page } from '@/shell/pages'
import { askConfirm } from '@/shell/dialogs'
import { userStore } from '@/store/user'
import { t } from '@/texts'

// What the first screen needs of `useUnsavedWork`: the copies of the pages' work, and the question before pages close.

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
export function readCopies(): Partial<Record<string, Copy>> {
  const { user, pages } = Object(tabStorage.read(storageKey))
  if (user !== userStore.storageId()) return {}
  const copies = Object.entries<Copy | null>(Object(pages))
  return Object.fromEntries(copies.filter(([, copy]) => Array.isArray(copy?.sent))) as Record<string, Copy>
}
export const hasCopy = (page: Page) => storedUrlOf(page) in readCopies()

/** Removes the copy when there is none to write. */
export function writeCopy(url: string, copy?: Copy) {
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
