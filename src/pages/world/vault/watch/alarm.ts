import { parseDateTime, toDateTimeText } from '@/features/vault/model/dates'
import { setSystemAlarm } from '@/platform/alarm'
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

const copiedTexts = {
  denied: 'vault.watch.alarmDeniedCopied',
  failed: 'vault.watch.alarmFailedCopied',
  unavailable: 'vault.watch.alarmCopied',
}

/** Sets the phone's alarm for a sale. Where that is not possible, copies the time for the clock app. */
export async function scheduleWatchAlarm({ name, expectDate }: { name: string; expectDate: string }) {
  const time = parseDateTime(expectDate)
  if (!time) return showToast(t('vault.watch.alarmNeedDate'))
  if (+time <= Date.now()) return showToast(t('vault.watch.alarmPast'))

  const label = buildAlarmLabel(name, time)
  const outcome = await setSystemAlarm(time, label, t('vault.watch.alarmDismiss'))
  if (outcome === 'opened') return
  if (outcome === 'scheduled') return showToast(t('vault.watch.alarmScheduled'), { icon: 'success' })
  const copied = await copyText(label)
  showToast(t(copied ? copiedTexts[outcome] : 'vault.watch.alarmNotCopied'), { duration: 2600 })
}
