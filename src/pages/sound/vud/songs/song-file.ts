import { proxyRefs, shallowRef } from 'vue'
import { pickFiles } from '@/platform/files'
import { isAndroidPlatform } from '@/platform/host'
import { useAppEvent } from '@/shell/events'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { fileExtensionOf } from '@/utils/format/text'
import { maxAudioBytes, maxAudioSeconds, minAudioSeconds, readFileDuration } from '../shared/audio-files'

const extensions = ['wav', 'mp3', 'mp4', 'mov']
const accept = 'audio/mpeg,audio/mp3,audio/wav,audio/x-wav,video/mp4,video/quicktime'

/** Returns the key of the text that says what is wrong with the length, if anything is. */
async function checkLength(content: Blob) {
  try {
    const seconds = await readFileDuration(content)
    return seconds >= minAudioSeconds && seconds <= maxAudioSeconds ? undefined : 'StepCreateVud.音频时长需要'
  } catch {
    return 'StepCreateVud.音频文件解析失败'
  }
}

/** The file of a new song. It shows at once, and is dropped again if its length turns out wrong. */
export function useSongFile() {
  const chosen = shallowRef<File>()
  let lengthCheck: Promise<unknown> | undefined

  function refuse(key: string) {
    chosen.value = undefined
    showToast(t(key))
  }

  function take(file: File, isKindChecked = false) {
    if (!isKindChecked && !extensions.includes(fileExtensionOf(file.name)))
      return refuse('StepCreateVud.只能上传WAV,MP3,MP4,MOV')
    if (file.size > maxAudioBytes) return refuse('StepCreateVud.audioSizeLimit')
    chosen.value = file
    lengthCheck = checkLength(file).then(problem => problem && chosen.value === file && refuse(problem))
  }

  async function takePath(path: string, name: string) {
    try {
      const content = await (await fetch(path)).blob()
      take(new File([content], name, { type: content.type }))
    } catch {
      refuse('sound.fileReadFailed')
    }
  }

  useAppEvent('file-picker', message => {
    if (message?.type !== 'file') return
    if (!message.name || !message.size) showToast(t('AddSong.invalidFileInfo'))
    else if (!message.path) showToast(t('AddSong.cannotReadFilePath'))
    else void takePath(message.path, message.name)
  })

  return proxyRefs({
    chosen,
    /** Waits for the length check; undefined if the file has failed it. */
    async checked() {
      await lengthCheck
      return chosen.value
    },
    async choose() {
      const [file] = await pickFiles({ accept })
      // Android's chooser filters by type, and its display names may lack an extension.
      if (file) take(file, isAndroidPlatform())
    },
    clear: () => void (chosen.value = undefined),
  })
}
