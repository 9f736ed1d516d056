import { attempt, host, isAndroidPlatform, nativePlugin } from './host'

export type NotificationPermission = 'authorized' | 'denied' | 'undetermined' | 'unknown'

/** The system's notification setting, as an Android host offers it. */
export interface NotificationPlugin {
  /** "authorized", "denied", "notDetermined" or "undetermined". */
  status(): Promise<string>
  /** Shows the system's prompt; true when the user allows notifications. */
  request(): Promise<boolean>
}

const plugin = () => nativePlugin<NotificationPlugin>('notifications')

/** Other systems than Android ask by themselves, and count as authorized. */
export async function getNotificationPermission(): Promise<NotificationPermission> {
  if (!isAndroidPlatform()) return 'authorized'
  const status = await attempt(() => plugin()?.status())
  if (status === 'authorized' || status === 'denied') return status
  return status === 'notDetermined' || status === 'undetermined' ? 'undetermined' : 'unknown'
}

/** Notifications are a runtime permission from Android 13 on. */
export const hasNotificationPrompt = () => isAndroidPlatform() && parseInt(host().osVersion ?? '') >= 13

/** A failure counts as a refusal. */
export const showNotificationPrompt = async (): Promise<boolean> =>
  !!(await attempt(() => plugin()?.request()))
