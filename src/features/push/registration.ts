import { api } from '@/api'
import { getOsName, host } from '@/platform/host'
import { describeError } from '@/platform/log'
import { pushPlugin, type PushEvent } from '@/platform/push'
import { readStorage, removeStorage, writeStorage } from '@/platform/storage'
import { emitAppEvent } from '@/shell/events'
import { isTopPage, openPage, replacePage } from '@/shell/pages'
import type { PageTarget } from '@/shell/routes'
import { userStore } from '@/store/user'
import { messageCentreRoute, pushTarget } from './routing'

const clientIdKey = 'pushClientId'
/** Lets the app settle after it has come to the foreground. */
const openDelay = 300
let isListening = false
let openTimer: ReturnType<typeof setTimeout> | undefined

function openTarget(target: PageTarget) {
  const [route, query] = target
  if (!isTopPage(route, query)) void openPage(...target)
  // An open message centre does not list the new message.
  else if (route === messageCentreRoute) void replacePage(route)
}

function handlePushMessage(event?: PushEvent) {
  if (event?.type === 'receive') emitAppEvent('push-received', event.data)
  const target = event?.type === 'click' && pushTarget(event.data ?? event)
  if (!target) return
  clearTimeout(openTimer)
  openTimer = setTimeout(openTarget, openDelay, target)
}

/** Listens for notifications, and reports the client id if a user is signed in. Never rejects. */
export async function registerPush() {
  const plugin = pushPlugin()
  if (!plugin) return
  try {
    if (!isListening) plugin.addListener(handlePushMessage)
    isListening = true
    if (!userStore.isLoggedIn()) return
    const { cid: clientId } = await plugin.getClientId()
    if (!clientId || !isListening || !userStore.isLoggedIn()) return
    writeStorage(clientIdKey, clientId)
    const { deviceModel = '', appVersion = '' } = host()
    const device = {
      clientId,
      platform: getOsName(),
      deviceModel,
      appVersion,
      pushChannel: 'unipush' as const,
    }
    await api.push.registerDevice(device)
  } catch (error) {
    console.warn('[push] registration failed', describeError(error))
  }
}

/** Must not await before its request: at logout the token is cleared right after this call. */
export function unregisterPush() {
  const clientId = readStorage<string>(clientIdKey)
  if (clientId) api.push.unregisterDevice(clientId).catch(() => {})
  removeStorage(clientIdKey)
  clearTimeout(openTimer)
  try {
    if (isListening) pushPlugin()?.removeListener(handlePushMessage)
  } catch (error) {
    console.warn('[push] listener not removed', describeError(error))
  }
  isListening = false
}
