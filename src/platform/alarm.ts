import { host, isAndroidPlatform, isIosPlatform, nativePlugin } from './host'
import { describeError } from './log'

export interface AlarmPlugin {
  isSupported(): boolean
  /** `timestamp` is in seconds. The callback gets "SCHEDULED", "DENIED" or another failure code. */
  schedule(
    timestamp: number,
    title: string,
    dismissText: string,
    callback: (status: string, message?: string) => void,
  ): void
}

/** "opened": Android's clock shows the alarm for the user to confirm. "unavailable": the phone has no way. */
export type AlarmOutcome = 'opened' | 'scheduled' | 'denied' | 'failed' | 'unavailable'

export async function setSystemAlarm(time: Date, title: string, dismissText: string): Promise<AlarmOutcome> {
  try {
    if (isAndroidPlatform()) return openAndroidClock(time, title)
    if (isIosPlatform()) return await scheduleOnIos(time, title, dismissText)
  } catch (error) {
    console.error('[alarm] the system alarm could not be reached', describeError(error))
  }
  return 'unavailable'
}

/** The intent has no date: the user learns it from the title. */
function openAndroidClock(time: Date, title: string): AlarmOutcome {
  const { startActivity } = host()
  if (!startActivity) return 'unavailable'
  startActivity('android.intent.action.SET_ALARM', {
    'android.intent.extra.alarm.HOUR': time.getHours(),
    'android.intent.extra.alarm.MINUTES': time.getMinutes(),
    'android.intent.extra.alarm.MESSAGE': title,
    'android.intent.extra.alarm.SKIP_UI': false,
  })
  return 'opened'
}

async function scheduleOnIos(time: Date, title: string, dismissText: string): Promise<AlarmOutcome> {
  const plugin = nativePlugin<AlarmPlugin>('vesmoroAlarmKit')
  if (!plugin?.isSupported()) return 'unavailable'
  return new Promise(resolve =>
    plugin.schedule(Math.floor(time.getTime() / 1000), title, dismissText, (status, message = '') => {
      if (status === 'SCHEDULED') return resolve('scheduled')
      console.warn(`[alarm] not scheduled: ${status} ${message}`)
      resolve(status === 'DENIED' ? 'denied' : 'failed')
    }),
  )
}
