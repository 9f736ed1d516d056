import type { Facility } from '../phone'

/** Android's clock app. The alarm never rings. */
const alarm: Facility = ({ model, prompt, text }) =>
  model === 'android'
    ? {
        startActivity: (action, extras) =>
          void prompt({
            name: 'alarm.set',
            details: { action, extras },
            title: String(extras['android.intent.extra.alarm.MESSAGE']),
            choices: {
              allow: text(
                '添加闹钟',
                '新增鬧鐘',
                'Add alarm',
                'アラームを追加',
                '알람 추가',
                'Добавить будильник',
              ),
            },
          }),
      }
    : {}
export default alarm
