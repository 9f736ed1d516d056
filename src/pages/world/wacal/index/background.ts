import { useObjectUrl } from '@vueuse/core'
import { computed, proxyRefs } from 'vue'
import { readSavedFile, saveFile } from '@/platform/saved-files'
import { showToast } from '@/shell/toast'
import { readCalendarPicture, setCalendarPicture } from '@/store/calendar-picture'
import { t } from '@/texts'
import { appTheme } from '@/utils/app/theme'
import { useLoader } from '@/utils/async/loader'
import { chooseImageWithPermission } from '@/utils/media/choose-image'
import { useChoice } from './preferences'

/** For the day theme; the first is the default. */
export const wacalBackgroundPresets: Record<string, string> = {
  warm: 'linear-gradient(#F5EDDE, #EFE4D1)',
  peach: 'linear-gradient(#F7EBDE, #F0DAC8 55%, #EACDB8)',
  rose: 'linear-gradient(#F5E8E7, #EFD9DB 60%, #EAD0D7)',
  mist: 'linear-gradient(#EDECE5, #E3E1D7 60%, #DBD9CE)',
  sage: 'linear-gradient(#EBEEE3, #DDE3D3 60%, #D4DCC8)',
  photo: [
    'linear-gradient(rgba(250, 245, 236, 0.55), rgba(250, 245, 236, 0.62))',
    'repeating-linear-gradient(135deg, rgba(120, 92, 40, 0.05) 0 13px, transparent 13px 26px)',
    'linear-gradient(155deg, #E7D7C0, #D9C2A6)',
  ].join(),
}
export const ownPictureKey = 'photo_custom'
const nightBackground = 'linear-gradient(#131722, #10141D 45%, #0E121A)'

export function useBackground() {
  const path = readCalendarPicture()
  const choices = Object.keys(wacalBackgroundPresets)
  const key = useChoice('qvl_cal_bg', path ? [...choices, ownPictureKey] : choices)
  const file = useLoader(readSavedFile)
  if (path) void file.load(path)

  const url = useObjectUrl(() => file.data)
  /** The user's own picture as a CSS background. */
  const picture = computed(() => url.value && `url("${url.value}") center / cover`)
  const showsPicture = computed(() => key.value === ownPictureKey && !!picture.value)

  const css = computed(() => {
    const night = appTheme.value === 'night'
    if (key.value === ownPictureKey) return `${picture.value ?? ''} ${night ? '#0E121A' : '#EFE4D1'}`
    return night ? nightBackground : wacalBackgroundPresets[key.value]
  })

  async function pickPicture() {
    const [picked] = await chooseImageWithPermission({ sourceType: 'album' })
    if (!picked) return
    const savedPath = await saveFile(picked).catch(() => '')
    if (!savedPath) return showToast(t('wacal.bgImgFailed'))
    setCalendarPicture(savedPath)
    key.value = ownPictureKey
    file.cancel()
    file.data = picked
  }

  return proxyRefs({ key, css, picture, showsPicture, pickPicture })
}
