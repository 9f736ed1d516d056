import { api } from '@/api'
import { omitEmpty } from '@/api/call'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { createOnce } from '@/utils/async/write'
import { isOn } from '@/utils/format/values'
import { chooseImageWithPermission } from '@/utils/media/choose-image'
import type { Cropper } from '../cropper/cropper'
import type { Editor } from './editor/editor'
import { eyePresetSelectionKey } from './presets/items'
import type { Library } from './presets/library'
import type { NameDialog } from './presets/name-dialog'
import { isGifFile, isPngFile, showPictureFailure, uploadEyePresetFile } from './pictures'
import { defaultSclera, noIris } from './editor/placement'
import type { PresetSheet } from './presets/preset-sheet'

interface Dependencies {
  library: Library
  editor: Editor
  sheet: PresetSheet
  nameDialog: NameDialog
  cropper: Cropper
}

/** Gets the owner's pictures to the service: for one eye, or into the library. The page is blocked meanwhile. */
export function createUploads({ library, editor, sheet, nameDialog, cropper }: Dependencies) {
  const choose = async (): Promise<File | undefined> =>
    (await chooseImageWithPermission({ sizeType: 'original' }))[0]

  /** Returns whether the service has accepted. */
  async function send(upload: Promise<void>, title = t('roleConfig.uploading')) {
    try {
      await withLoading(title, upload)
      return true
    } catch (error) {
      showPictureFailure(error, t('roleConfig.uploadFailed'))
      return false
    }
  }

  async function addGif(file: File, name?: string) {
    const { data } = await api.agent.uploadMyEyeAnim(file, name)
    if (!data) throw new Error('The response has no asset')
    await library.loadGifs()
    editor.update({ animId: String(data.id) })
    if (sheet.visible) sheet.show('gif', eyePresetSelectionKey('gif', data.id))
    showToast(t('roleConfig.uploadSuccess'), { icon: 'success' })
  }

  const createPreset = createOnce({
    send: async (preset: { textureUrl: string; name?: string }) =>
      (await api.agent.createMyEyePreset(preset)).data,
    list: async () => (await api.agent.getEyePresets()).data,
    isAlike: ({ isMine }) => isOn(isMine),
  })

  async function addPreset(file: File, name: string) {
    const textureUrl = await uploadEyePresetFile(file)
    const preset = await createPreset({ textureUrl, ...omitEmpty({ name }) })
    await library.loadPresets()
    showToast(t('roleConfig.uploadSuccess'), { icon: 'success' })
    if (!preset?.id) return
    if (sheet.visible) return sheet.show('mine', eyePresetSelectionKey('static', preset.id))
    editor.update({
      ...noIris,
      preset: String(preset.id),
      scleraColor: preset.scleraDefaultColor || defaultSclera,
    })
  }

  return {
    async chooseEyeImage() {
      const side = editor.editEye
      const picked = await choose()
      if (!picked) return
      if (isGifFile(picked)) return void send(addGif(picked))
      const cropped = await cropper.crop(picked, side === 'L' ? 'leftEye' : 'rightEye')
      if (cropped) await send(editor.uploadEyeImage(cropped, side), t('common.loading'))
    },

    async uploadMyEyePreset() {
      const picked = await choose()
      if (!picked) return
      const isGif = isGifFile(picked)
      if (!isGif && !isPngFile(picked)) return showToast(t('roleConfig.pngOnly'))
      const file = isGif ? picked : await cropper.crop(picked, 'eyePreset')
      if (!file) return
      let name = await nameDialog.askUploadName()
      while (name !== undefined && !(await send(isGif ? addGif(file, name) : addPreset(file, name))))
        name = await nameDialog.askUploadName(name) // after a failure
    },
  }
}
