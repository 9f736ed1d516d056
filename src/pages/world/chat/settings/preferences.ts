import { proxyRefs, ref } from 'vue'
import { readStorage, writeStorage } from '@/platform/storage'

export type Mode = 'text' | 'voice'

const storedMode = (key: string) => ref<Mode>(readStorage(key) === 'voice' ? 'voice' : 'text')

export type Preferences = ReturnType<typeof createPreferences>

/** Chat preferences, stored on this device and shared by all dolls. */
export function createPreferences() {
  /** The initial input mode. */
  const sendMode = storedMode('chatPrefSendMode')
  /** With "text", voice replies show their transcript. */
  const receiveMode = storedMode('chatPrefReceiveMode')
  /** Turns autoplay off. */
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
