import type { AvatarVariantRecord as Variant } from '@/api/modules/avatar'

const splitCodes = (text = '') => text.split(/[,，]/).map(entry => entry.trim())

/** The colours in a list of codes, each as "#RRGGBB". */
export const colorsIn = (text = ''): string[] =>
  splitCodes(text)
    .filter(entry => /^#?[\da-f]{6}$/i.test(entry))
    .map(entry => entry.replace(/^#?/, '#').toUpperCase())

export const firstColorIn = (text?: string): string => colorsIn(text)[0] ?? ''

export const completeVariant = (variant?: Partial<Variant>): Variant => ({
  code: String(variant?.code ?? ''),
  fileUrl: variant?.fileUrl || '',
  waterMapUrl: variant?.waterMapUrl || '',
  maskUrl: variant?.maskUrl || '',
  leftMaskUrl: variant?.leftMaskUrl || '',
  rightMaskUrl: variant?.rightMaskUrl || '',
  previewUrl: variant?.previewUrl || variant?.fileUrl || '',
})

export const variantKey = ({ code, fileUrl, waterMapUrl }: Variant) =>
  code || fileUrl || waterMapUrl || 'default'

/** The variant that a draft names by its code, by one entry of its code, or only by a colour. */
export function findSavedVariant(variants: Variant[], code: string, color: string): Variant | undefined {
  const hasCode = (key: string) =>
    key === code || splitCodes(code).includes(key) || splitCodes(key).includes(code)
  return (
    variants.find(variant => code && hasCode(variantKey(variant))) ??
    variants.find(variant => colorsIn(variant.code).includes(color))
  )
}
