/** What the vault's and the calendar's poster share: size, the share record and the footer. */
import { resolveDisplayNickname } from '@/features/account/nickname'
import type { PosterPalette } from '@/features/share/poster-palette'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import {
  box,
  fitText,
  loadPicture,
  type MeasureText,
  type Picture,
  type Point,
  type Shape,
} from '@/utils/drawing'
import { qrMatrix, type QrMatrix } from '@/utils/media/qr'

export const posterWidth = 340
export const logoUrl = '/static/brand/logo-share.png'

export const ownerNickname = () =>
  resolveDisplayNickname(userStore.state.userInfo, t('subscription.unnamedMother'))

export interface PosterShareRecord {
  link: string
  /** The service's own QR picture, as a URL. */
  qr: string
}

const linkKeys = ['url', 'shareUrl', 'share_url', 'link', 'href']
const qrKeys = ['qr', 'qrCode', 'qrcode', 'qrUrl', 'qr_url']

/** The service names these fields in several ways, and may wrap them in `data` up to twice. */
export function readShareRecord(result: unknown, depth = 2): PosterShareRecord {
  const record = Object(result) as Record<string, unknown>
  const first = (keys: string[]) => String(keys.map(key => record[key]).find(Boolean) ?? '').trim()
  const [link, qr] = [first(linkKeys), first(qrKeys)]
  if (!link && !qr && depth) return readShareRecord(record.data, depth - 1)
  const isUrl = !qr || /^(https?:|file:|blob:|data:|_doc|_www|\/)/i.test(qr)
  return { link, qr: isUrl ? qr : `data:image/png;base64,${qr}` }
}

export interface PosterContext {
  long: boolean
  palette: PosterPalette
  measure: MeasureText
  owner: string
  logo?: Picture
  qr: { matrix?: QrMatrix; picture?: Picture }
}

/** The code is made on the device; the service's picture is only the fallback. */
export async function prepareQr({ link, qr }: PosterShareRecord): Promise<PosterContext['qr']> {
  const matrix = qrMatrix(link)
  return matrix ? { matrix } : { picture: await loadPicture(qr) }
}

interface TextOptions {
  /** Longer text is cut to this width. */
  width?: number
  align?: CanvasTextAlign
}

/** Returns a function that makes one line of text. */
export const textWriter =
  (measure: MeasureText) =>
  (text: string, at: Point, size: number, fill: string, { width = 0, align }: TextOptions = {}): Shape => ({
    kind: 'text',
    text: fitText(text, width, { size }, measure),
    at,
    font: { size },
    fill,
    align,
  })

export function footer(
  { palette, measure, qr }: PosterContext,
  y: number,
  main: string,
  second: string,
): Shape[] {
  const write = textWriter(measure)
  const code = box(272, y, 52, 52)
  return [
    write(main, [16, y + 14], 12, palette.strong, { width: 246 }),
    write(second, [16, y + 30], 9, palette.muted, { width: 246 }),
    { kind: 'box', box: box(269, y - 3, 58, 58), radius: 8, fill: '#ffffff' },
    { kind: 'qr', matrix: qr.matrix, box: code },
    { kind: 'picture', picture: qr.picture, box: code },
  ]
}
