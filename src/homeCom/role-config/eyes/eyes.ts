import { reactive } from 'vue'
import type { AgentConfigRecord, EyeFields } from '@/api/modules/agent'
import { isOn } from '@/utils/format/values'
import type { Cropper } from '../cropper/cropper'
import type { Member } from '../member'
import type { Section } from '../section'
import { createEditor } from './editor/editor'
import { defaultEffects, effectFields, readEffects } from './editor/effects'
import { createLibrary } from './presets/library'
import { createNameDialog } from './presets/name-dialog'
import { renderGradientEyePng, uploadEyePresetFile } from './pictures'
import {
  buildEyePayload,
  otherSide,
  readEye,
  readPositioningPath,
  sides,
  storedImage,
  type Side,
} from './editor/placement'
import { createPresetSheet } from './presets/preset-sheet'
import { createUploads } from './uploads'

/** The modules of the eyes tab, and its part of the doll's record. */
export function createEyes({ member, cropper }: { member: Member; cropper: Cropper }) {
  const form = reactive({ binocularEnabled: false, verticalFlipEnabled: false })
  const effects = reactive(defaultEffects())
  const library = createLibrary()
  const editor = createEditor({ library, member })
  const sheet = createPresetSheet({ library, editor, member })
  const nameDialog = createNameDialog(library)
  const uploads = createUploads({ library, editor, sheet, nameDialog, cropper })
  const { eyes } = editor

  /** The hardware cannot draw a preset without texture, so it gets a picture of it. Object paths by preset id. */
  const drawnIrises: Record<Side, Map<string, string>> = { L: new Map(), R: new Map() }

  function loadEyes({
    leftEye,
    rightEye,
    irisAssetId,
    leftEyeImageUrl,
    rightEyeImageUrl,
  }: AgentConfigRecord) {
    if (!leftEye && !rightEye) {
      editor.update({ image: storedImage(leftEyeImageUrl) }, 'L')
      editor.update({ image: storedImage(rightEyeImageUrl) }, 'R')
      return
    }
    const stored = { L: leftEye, R: rightEye }
    for (const side of sides) {
      eyes[side] = readEye(stored[side])
      drawnIrises[side].set(eyes[side].preset, readPositioningPath(stored[side]))
    }
    if (irisAssetId && !eyes.L.animId && !eyes.R.animId)
      for (const side of sides) editor.update({ animId: String(irisAssetId) }, side)
  }

  function eyeRecord(side: Side) {
    const eye = eyes[side]
    // Without the library, a preset copied from the other eye can only reuse that eye's picture.
    const drawn = drawnIrises[side].get(eye.preset) ?? drawnIrises[otherSide(side)].get(eye.preset)
    return buildEyePayload(eye, (eye.preset ? drawn : eye.image?.path) ?? '')
  }

  const section: Section = {
    load(record) {
      loadEyes(record)
      form.binocularEnabled = isOn(record.binocularEnabled)
      form.verticalFlipEnabled = isOn(record.verticalFlipEnabled)
      Object.assign(effects, readEffects(record, effects))
    },

    async prepareSave() {
      for (const side of sides) {
        const id = eyes[side].preset
        const preset = id && library.findPreset(id)
        if (!preset) continue // without the library, the stored picture stays
        const path = preset.textureUrl ? '' : await uploadEyePresetFile(await renderGradientEyePng(preset))
        drawnIrises[side].set(id, path)
      }
    },

    fields: (): EyeFields => ({
      ...form,
      leftEye: eyeRecord('L'),
      rightEye: eyeRecord('R'),
      irisAssetId: eyes.L.animId === eyes.R.animId ? eyes.L.animId : '',
      ...effectFields(effects),
    }),
  }

  return { ...section, form, effects, library, editor, sheet, nameDialog, uploads }
}
