import type { PushEvent, PushPlugin } from '../../../../src/platform/push'
import type { Facility } from '../phone'

const clientIdKey = 'localPhone.pushClientId'

function clientId() {
  if (!localStorage.getItem(clientIdKey)) localStorage.setItem(clientIdKey, `local-${crypto.randomUUID()}`)
  return localStorage.getItem(clientIdKey)!
}

/** The system's notification, which stays for a few seconds. */
function showBanner(lines: string[], onTap: () => void) {
  const banner = document.body.appendChild(document.createElement('button'))
  banner.textContent = lines.filter(Boolean).join('\n')
  banner.style.cssText = `position: fixed; z-index: 9999; top: 8px; left: 50%; width: min(360px, 94vw); padding: 10px 16px;
    border-radius: 14px; background: #2c2c30; color: #fff; font: 14px/1.4 system-ui, sans-serif; text-align: left;
    white-space: pre-line; transform: translateX(-50%)`
  banner.onclick = () => {
    banner.remove()
    onTap()
  }
  setTimeout(() => banner.remove(), 6000)
}

/** The push service. Its notifications come from the local service over a socket. */
const push: Facility = ({ text }) => {
  let socket: WebSocket | undefined
  const plugin: PushPlugin = {
    getClientId: async () => ({ cid: clientId() }),
    addListener(listener) {
      socket = new WebSocket(`ws://${location.host}/chat/local-phone/push?clientId=${clientId()}`)
      socket.onmessage = message => {
        const event: PushEvent = JSON.parse(message.data)
        listener(event)
        if (event.type !== 'receive') return
        const { title, content } = event.data as Record<string, string>
        const note = text(
          '模拟通知',
          '模擬通知',
          'Simulated notification',
          '通知のシミュレーション',
          '시뮬레이션 알림',
          'Имитация уведомления',
        )
        showBanner([note, title, content], () => listener({ ...event, type: 'click' }))
      }
    },
    removeListener: () => socket?.close(),
  }
  return { plugins: { push: plugin } }
}
export default push
