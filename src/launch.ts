import { apiRequest } from '@/api/http'
import { emitAppEvent } from '@/shell/events'
import { openPage, startPages } from '@/shell/pages'
import { withoutInnerParameters } from '@/shell/url'
import { localeStore } from '@/store/locale'
import { userStore } from '@/store/user'
import { refreshAppTheme } from '@/utils/theme'

/** What runs with the app's life; a service that needs to adds its step here. */
const lifeCycle: { launch?: () => void; show?: () => void; hide?: () => void }[] = []

// A page's file is its route. Files with a capital letter are parts of a page.
const files = import.meta.glob<any>([
  '/src/pages/**/[a-z]*.vue',
  '/src/homeCom/**/[a-z]*.vue',
  '/src/diyVudPage/**/[a-z]*.vue',
])
const loaders = Object.fromEntries(
  Object.entries(files).map(([file, load]) => [file.slice('/src/'.length, -'.vue'.length), load]),
)

export async function launchApp() {
  refreshAppTheme()
  userStore.restore()
  await localeStore.initLocale()
  await startPages({
    loaders,
    fallback: () => import('./pages/NotBuilt.vue'),
    openAddress: url => void openPage(withoutInnerParameters(url)),
  })
  setTimeout(() => emitAppEvent('APP_CHECK_UPDATE'), 800)
  for (const step of lifeCycle) step.launch?.()
  onShow()
  document.addEventListener('visibilitychange', () => (document.hidden ? onHide() : onShow()))
}

function onShow() {
  // The report is in the headers that every call carries.
  if (userStore.isLoggedIn()) apiRequest('POST', '/user/time-zone', {}).catch(() => {})
  refreshAppTheme()
  for (const step of lifeCycle) step.show?.()
}

function onHide() {
  for (const step of lifeCycle) step.hide?.()
}
