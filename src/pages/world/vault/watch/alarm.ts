import { parseDateTime, toDateTimeText } from '@/features/vault/model/dates'
import { openAlarmClock } from '@/platform/alarm'
import { copyText } from '@/platform/clipboard'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { shorten } from '@/utils/format/text'

const nameLength = 16

function buildAlarmLabel(name: string, time: Date): string {
  return t('vault.watch.alarmLabel', {
    date: t('vault.watch.alarmDate', { month: time.getMonth() + 1, day: time.getDate() }),
    time: toDateTimeText(time).split(' ')[1],
    name: shorten(name.trim(), nameLength) || t('vault.watch.alarmFallbackName'),
  })
}

/** Hands a sale to the phone's alarm clock. Where that is not possible, copies the time for the clock app. */
export async function scheduleWatchAlarm({ name, expectDate }: { name: string; expectDate: string }) {
  const time = parseDateTime(expectDate)
  if (!time) return showToast(t('vault.watch.alarmNeedDate'))
  if (+time <= Date.now()) return showToast(t('vault.watch.alarmPast'))

  const label = buildAlarmLabel(name, time)
  if (await openAlarmClock(time, label)) return
  const copied = await copyText(label)
  showToast(t(copied ? 'vault.watch.alarmCopied' : 'vault.watch.alarmNotCopied'), { duration: 2600 })
}
