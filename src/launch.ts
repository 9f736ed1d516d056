import { watch, watchEffect, type Component } from 'vue'
import { api } from '@/api'
import { paintDollsFirst, prefetchDolls } from '@/pages/home/index/deck/deck'
import HomePage from '@/pages/home/index/index.vue'
import { unlockAudioOnTap } from '@/platform/audio-elements'
import { checkAgeConfirmation } from '@/features/account/age-question'
import { attribution } from '@/features/attribution'
import { offerAppUpdate } from '@/features/update/app-update'
import { host, onNewIntent } from '@/platform/host'
import { correctTyping, followKeyboard } from '@/platform/keyboard'
import { pushPlugin } from '@/platform/push'
import { deferTimeZone, refreshTimeZone } from '@/platform/time-zone'
import { paintSafeAreas } from '@/platform/window'
import { trackTaps } from '@/shell/double-tap'
import { emitAppEvent } from '@/shell/events'
import { handleBackPress, isTopPage, openPageUrl, setForeground, startPages, topPage } from '@/shell/pages'
import { entryRoute } from '@/shell/routes'
import { showToast } from '@/shell/toast'
import { parsePageUrl, restrictUrl } from '@/shell/url'
import { localeStore } from '@/store/locale'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { isSchemeLink, parseSchemeLink, unsupportedLinkMessage } from '@/utils/app/scheme-link'
import { refreshAppTheme } from '@/utils/app/theme'
import { askToDiscard } from '@/utils/app/unsaved-pages'
import { recoverFromLoadFailure, watchLoadFailures } from './load-failure'
import { startPreloading } from './preload'

// A page's file is its route. Files with a capital letter are parts of a page.
const files = import.meta.glob<{ default: Component }>([
  '/src/pages/**/[a-z]*.vue',
  '/src/homeCom/**/[a-z]*.vue',
  '/src/diyVudPage/**/[a-z]*.vue',
  '!/src/pages/home/index/index.vue',
])
const loaders = Object.fromEntries(
  Object.entries(files).map(([file, load]) => [file.slice('/src/'.length, -'.vue'.length), load]),
)
// The home page is part of the entry chunk, which saves the first screen a round trip.
loaders[entryRoute] = async () => {
  // Only at the start: after a preload, the page may open much later, and for another user.
  if (!topPage()) prefetchDolls()
  return { default: HomePage }
}

/** Everything that the first frame needs. */
export async function prepareApp() {
  refreshAppTheme()
  paintSafeAreas()
  followKeyboard()
  correctTyping()
  deferTimeZone()
  userStore.restore()
  const texts = localeStore.initLocale()
  const pages = startPages({
    loaders,
    resolveLink,
    onLoadFailure: (...failure) => void recoverFromLoadFailure(...failure),
    askToDiscard,
  })
  const [, opened] = await Promise.all([texts, pages])
  if (!opened) throw new Error('The first page did not load')
  paintDollsFirst()
}

/** What can wait until the first page is shown. */
export function launchApp() {
  skipReopenedLink()
  watchEffect(() => (document.title = t(topPage()?.record.title || 'app.name')))
  setTimeout(() => emitAppEvent('APP_CHECK_UPDATE'), 800)
  unlockAudioOnTap()
  onNewIntent(() => openLaunchLink(true))
  trackTaps()
  watchLoadFailures()
  promptOutsideHome()
  onShow()
  if (pushPlugin()) import('@/features/push/start').then(({ startPush }) => startPush()).catch(console.warn)
  setTimeout(reportTimeZone, 800)
  setTimeout(startPreloading, 900)
  setTimeout(reportLaunch, 800)
  setTimeout(async () => (await import('@/features/usage/usage-timer')).startUsageTimer(), 800)
  setTimeout(async () => (await import('@/features/payment/open-orders')).watchOpenOrders(), 800)
  document.addEventListener('visibilitychange', () => {
    if (document.hidden) return onHide()
    reportTimeZone()
    onShow()
  })
  document.addEventListener('keydown', event => event.key === 'Escape' && handleBackPress())
}

function reportTimeZone() {
  refreshTimeZone()
  // The zone itself is in the request's headers.
  if (userStore.isLoggedIn()) api.user.reportTimeZone().catch(() => {})
}

/** The home page shows the update and the age question in turn with its other pop-ups, but a link or a reload skips it. */
function promptOutsideHome() {
  const isOutsideHome = () => topPage()?.route !== entryRoute
  watch(topPage, () => isOutsideHome() && offerAppUpdate(), { immediate: true })
  const isVerifying = topPage()?.route.startsWith('pages/user/identityAuth')
  if (isOutsideHome() && !isVerifying) void checkAgeConfirmation()
}

function onShow() {
  refreshAppTheme()
  awaitLaunchLink()
  emitAppEvent('app:show')
  setForeground(true)
}

function onHide() {
  setForeground(false)
  emitAppEvent('app:hide')
}

// ---- links from other apps, from web pages and from the address bar --------------------------------------

/** The page URL that a link may open; undefined when there is none or the user already sees that page. */
function resolveLink(link: string): string | undefined {
  const { kind, url } = parseSchemeLink(link)
  const target = kind === 'page' && parsePageUrl(url)
  if (!target) {
    showToast(unsupportedLinkMessage)
    return
  }
  return isTopPage(...target) ? undefined : restrictUrl(url, ['link'])
}

let lastLink = ''
let isLaunchReported = false

/** The advertising channels start after the first screen, so they learn of the link that started the app only now. */
function reportLaunch() {
  isLaunchReported = true
  attribution(report => report.launched(host().launchArgument || lastLink))
}

/** The host app may set the link in a fixed start script, which runs again at every reload. */
function skipReopenedLink() {
  const link = host().launchArgument ?? ''
  try {
    if (link && link === sessionStorage.getItem('launchLink')) host().launchArgument = ''
    else sessionStorage.setItem('launchLink', link)
  } catch {
    // Storage is switched off.
  }
}

/** Opens the link that started the app or came in since. The phone may deliver one link twice. */
function openLaunchLink(again = false) {
  const link = host().launchArgument ?? ''
  if (isLaunchReported && (again || isSchemeLink(link))) attribution(report => report.linkOpened(link))
  if (!isSchemeLink(link)) return false
  host().launchArgument = ''
  if (again || link !== lastLink) {
    const url = resolveLink(link)
    if (url) void openPageUrl(url)
  }
  lastLink = link
  return true
}

/** Some phones hand the link over only moments after the app came to the foreground. */
function awaitLaunchLink(checks = 9) {
  if (!openLaunchLink() && checks > 1) setTimeout(awaitLaunchLink, 250, checks - 1)
}
