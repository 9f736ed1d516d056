import { copyText } from '@/platform/clipboard'
import { openExternal, unsafeScheme } from '@/platform/external'
import { openPage } from '@/shell/pages'
import { showToast } from '@/shell/toast'

/** Opens an external page in the app's web viewer. */
export const openWebPage = (url: string) => openPage('pages/webview/index', { url })

export interface OutsideLinkOptions {
  /** Shown when the link is empty or blocked. */
  invalidTip?: string
  /** Put on the clipboard before the link opens. */
  copyText?: string
  /** Shown once `copyText` is copied; the link then waits a moment, so that it can be read. */
  copiedTip?: string
  /** Shown after the link itself was copied because the system cannot open it. */
  fallbackTip?: string
}

/** A link as people paste it, made absolute. One with an unsafe scheme becomes empty. */
export function normalizeOutsideLink(link?: string | null): string {
  const text = (link ?? '').trim()
  if (!text || unsafeScheme.test(text)) return ''
  return /^[a-z][a-z\d+.-]*:/i.test(text) ? text : `https://${text.replace(/^\/+/, '')}`
}

async function copyAndTell(text: string, tip?: string) {
  if ((await copyText(text)) && tip) showToast(tip)
}

/** Hands a link to the system. Returns false when it was empty or blocked. */
export async function openOutsideLink(link?: string | null, options: OutsideLinkOptions = {}) {
  const url = normalizeOutsideLink(link)
  if (!url) {
    if (options.invalidTip) showToast(options.invalidTip)
    return false
  }
  const text = options.copyText?.trim()
  if (text) await copyAndTell(text, options.copiedTip)
  if (text && options.copiedTip) await new Promise(resolve => setTimeout(resolve, 600))

  const copyLink = () => void copyAndTell(url, options.fallbackTip)
  if (!openExternal(url, copyLink)) copyLink()
  return true
}
