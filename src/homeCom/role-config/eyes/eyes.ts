import { reactive } from 'vue'
import { isOn } from '@/utils/format/values'
import type { Section } from '../section'

export function createEyes() {
  const form = reactive({ binocularEnabled: false, verticalFlipEnabled: false })
  const section: Section = {
    load(record) {
      form.binocularEnabled = isOn(record.binocularEnabled)
      form.verticalFlipEnabled = isOn(record.verticalFlipEnabled)
    },
    fields: () => ({ ...form }),
  }
  return { ...section, form }
}
