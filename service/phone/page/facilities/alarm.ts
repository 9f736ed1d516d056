import type { AlarmPlugin } from '../../../../src/platform/alarm'
import type { Facility } from '../phone'

/** Android's clock app and the iPhone's alarm plugin. Neither ever rings. */
const alarm: Facility = ({ model, prompt, text }) => {
  const ask = (title: string, details: object) =>
    prompt({
      name: 'alarm.set',
      details,
      title,
      choices: {
        allow: text('添加闹钟', '新增鬧鐘', 'Add alarm', 'アラームを追加', '알람 추가', 'Добавить будильник'),
      },
    })

  if (model === 'android')
    return {
      startActivity: (action, extras) =>
        void ask(String(extras['android.intent.extra.alarm.MESSAGE']), { action, extras }),
    }

  const plugin: AlarmPlugin = {
    isSupported: () => true,
    schedule: (timestamp, title, _dismissText, callback) =>
      void ask(title, { timestamp, title }).then(answer =>
        callback(answer === 'allow' ? 'SCHEDULED' : 'DENIED'),
      ),
  }
  return { plugins: { vesmoroAlarmKit: plugin } }
}
export default alarm
