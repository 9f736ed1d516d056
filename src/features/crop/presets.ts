import type { Size } from '@/utils/drawing'

interface CropPreset {
  /** The exported picture in px. */
  output: Size
  /** The ratio as the page shows it. */
  ratioLabel: string
  /** The picture may be made smaller than the frame; a blurred copy fills the rest. */
  zoomOut: boolean
}

export const cropPresets = {
  story: { output: { width: 1525, height: 2440 }, ratioLabel: '10 : 16', zoomOut: true },
  'plan-cover': { output: { width: 1830, height: 2440 }, ratioLabel: '3 : 4', zoomOut: false },
  'plan-gallery': { output: { width: 1525, height: 2440 }, ratioLabel: '10 : 16', zoomOut: false },
  'vault-photo': { output: { width: 2440, height: 1830 }, ratioLabel: '4 : 3', zoomOut: true },
} satisfies Record<string, CropPreset>

export type CropMode = keyof typeof cropPresets
