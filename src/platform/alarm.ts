import { host, isAndroidPlatform } from './host'
import { describeError } from './log'

/**
 * Opens Android's clock app with an alarm for the user to confirm; false where that is not possible. The intent has no
 * date: the user learns it from the title.
 */
export async function openAlarmClock(time: Date, title: string): Promise<boolean> {
  const phone = host()
  if (!isAndroidPlatform() || !phone.startActivity) return false
  try {
    await phone.startActivity('android.intent.action.SET_ALARM', {
      'android.intent.extra.alarm.HOUR': time.getHours(),
      'android.intent.extra.alarm.MINUTES': time.getMinutes(),
      'android.intent.extra.alarm.MESSAGE': title,
      'android.intent.extra.alarm.SKIP_UI': false,
    })
    return true
  } catch (error) {
    console.error('[alarm] the clock app could not be opened', describeError(error))
    return false
  }
}
