import { computed, proxyRefs, ref, shallowReactive } from 'vue'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { DownloadError } from '@/utils/drawing'
import { useLocalFiles } from '@/utils/media/local-files'
import type { Member } from '../../member'
import type { EyeLibraryItem } from '../presets/items'
import type { Library } from '../presets/library'
import { exportMirroredEye, showPictureFailure, uploadEyePresetFile } from '../pictures'
import {
  centred,
  emptyEye,
  hasIris,
  mirroredPlacement,
  noIris,
  otherSide,
  sides,
  withinBounds,
  type EyeEditState,
  type Placement,
  type Side,
} from './placement'

export type Editor = ReturnType<typeof createEditor>

/** The two eyes, and the actions on the one that is being edited. */
export function createEditor({ library, member }: { library: Library; member: Member }) {
  const eyes = shallowReactive<Record<Side, EyeEditState>>({ L: emptyEye, R: emptyEye })
  const editEye = ref<Side>('L')
  const current = computed(() => eyes[editEye.value])
  const urlOf = useLocalFiles()
  let autoEyeGenerating = false

  function update(changes: Partial<EyeEditState>, side = editEye.value) {
    eyes[side] = { ...eyes[side], ...changes }
  }

  function apply(item: EyeLibraryItem) {
    const id = String(item.id)
    if (item.isGif) update({ animId: id })
    else if (member.requireUnlocked(item))
      update({ ...noIris, preset: id, scleraColor: item.scleraDefaultColor })
  }

  /** Takes off the GIF that the eye already plays, and applies anything else. */
  function toggle(item: EyeLibraryItem) {
    if (item.isGif && String(item.id) === current.value.animId) update({ animId: '' })
    else apply(item)
  }

  /** Takes a deleted item off both eyes. */
  function forget(item: EyeLibraryItem) {
    const field = item.isGif ? 'animId' : 'preset'
    for (const side of sides) if (eyes[side][field] === String(item.id)) update({ [field]: '' }, side)
  }

  /** The eye keeps its old picture until the new one is stored. */
  async function uploadEyeImage(file: File, side: Side) {
    const path = await uploadEyePresetFile(file)
    update({ ...noIris, image: { path, url: urlOf(file) } }, side)
    showToast(t('roleConfig.uploadSuccess'), { icon: 'success' })
  }

  async function generateEyeFromOther(target: Side, sourceUrl: string) {
    autoEyeGenerating = true
    try {
      const work = exportMirroredEye(sourceUrl).then(file => uploadEyeImage(file, target))
      await withLoading(t('roleConfig.eyes.generating'), work)
    } catch (error) {
      const subtitle = error instanceof DownloadError ? error.message : undefined
      showPictureFailure(error, t('roleConfig.eyes.generateFail'), { subtitle })
    } finally {
      autoEyeGenerating = false
    }
  }

  /** Makes the other eye the mirror image of this one. */
  async function symMirrorEye() {
    if (autoEyeGenerating) return
    const eye = current.value
    const target = otherSide(editEye.value)
    update({ ...mirroredPlacement(eye), scleraColor: eye.scleraColor }, target)
    const sourceUrl = !eye.animId && library.irisOf(eye)?.textureUrl
    if (sourceUrl) return generateEyeFromOther(target, sourceUrl)
    update({ preset: eye.preset, animId: eye.animId }, target)
    showToast(t(eye.animId ? 'roleConfig.eyes.gifSymOnly' : 'roleConfig.eyes.symmetryDone'))
  }

  /** Makes the other eye the same as this one. */
  function copyMirrorEye() {
    const target = otherSide(editEye.value)
    eyes[target] = { ...current.value, image: current.value.image ?? eyes[target].image }
    showToast(t('roleConfig.eyes.copiedToOther'))
  }

  function clear() {
    showToast(t(hasIris(current.value) ? 'roleConfig.eyes.cleared' : 'roleConfig.eyes.alreadyEmpty'))
    update({ ...noIris, ...centred })
  }

  return proxyRefs({
    eyes,
    editEye,
    current,
    update,
    place: (changes: Partial<Placement>) => update(withinBounds({ ...current.value, ...changes })),
    center: () => update({ x: 0, y: 0 }),
    apply,
    toggle,
    forget,
    uploadEyeImage,
    symMirrorEye,
    copyMirrorEye,
    clear,
  })
}
