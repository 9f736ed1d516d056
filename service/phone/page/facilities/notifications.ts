import type { NotificationPlugin } from '../../../../src/platform/notifications'
import { inBackground, type Facility } from '../phone'

const statusKey = 'localPhone.notifications'

/** Android's notification permission, and the app's page in the system settings, where only that can be changed. */
const notifications: Facility = ({ model, prompt, text }) => {
  if (model !== 'android') {
    const title = text('系统设置', '系統設定', 'Settings', '設定', '설정', 'Настройки')
    const openSettings = () => void inBackground(prompt({ name: 'settings.open', title, choices: {} }))
    return { openSettings }
  }

  async function ask(name: string) {
    const answer = await prompt({
      name,
      title: text('通知', '通知', 'Notifications', '通知', '알림', 'Уведомления'),
      choices: {
        authorized: text('允许', '允許', 'Allow', '許可', '허용', 'Разрешить'),
        denied: text('不允许', '不允許', 'Don’t allow', '許可しない', '허용 안 함', 'Запретить'),
      },
    })
    if (answer !== 'cancel') localStorage.setItem(statusKey, answer)
    return answer === 'authorized'
  }
  const plugin: NotificationPlugin = {
    status: async () => localStorage.getItem(statusKey) ?? 'notDetermined',
    request: () => ask('notifications.request'),
  }
  return {
    plugins: { notifications: plugin },
    openSettings: () => void inBackground(ask('notifications.settings')),
  }
}
export default notifications
