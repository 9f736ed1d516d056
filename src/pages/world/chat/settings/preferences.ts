import { proxyRefs, ref } from 'vue'
import { readStorage, writeStorage } from '@/platform/storage'

export type Mode = 'text' | 'voice'

const storedMode = (key: string) => ref<Mode>(readStorage(key) === 'voice' ? 'voice' : 'text')

export type Preferences = ReturnType<typeof createPreferences>

/** How the user likes to talk, the same with every doll; kept on this device. */
export function createPreferences() {
  /** How a chat begins. */
  const sendMode = storedMode('chatPrefSendMode')
  /** With "text", what a doll says can be read at once. */
  const receiveMode = storedMode('chatPrefReceiveMode')
  /** Nothing is heard unless it is tapped. */
  const muted = ref(String(readStorage('chatPrefMuteSound')) === 'true')
  const isOpen = ref(false)

  function setSendMode(mode: Mode) {
    writeStorage('chatPrefSendMode', (sendMode.value = mode))
  }

  function setReceiveMode(mode: Mode) {
    writeStorage('chatPrefReceiveMode', (receiveMode.value = mode))
  }

  function setMuteSound(on: boolean) {
    writeStorage('chatPrefMuteSound', (muted.value = on))
  }

  return proxyRefs({ sendMode, receiveMode, muted, isOpen, setSendMode, setReceiveMode, setMuteSound })
}
