import { encode, renderSVG } from 'uqr'
import { withQuery } from '@/api/http'
import { qrImageServiceUrl } from '@/config'

/** `size` modules a side, without a quiet zone; true is dark. */
export interface QrMatrix {
  size: number
  data: boolean[][]
}

/** Undefined for a link that is empty or too long for a QR code. */
export function qrMatrix(link = ''): QrMatrix | undefined {
  try {
    return link.trim() ? encode(link.trim(), { ecc: 'M', border: 0 }) : undefined
  } catch {
    return undefined
  }
}

const qrSvg = (link: string) => renderSVG(link.trim(), { ecc: 'M', border: 2 })

/** The link's QR code as an image URL, made on the device; empty where `qrMatrix` has none. */
export const qrImageUrl = (link = ''): string =>
  qrMatrix(link) ? 'data:image/svg+xml,' + encodeURIComponent(qrSvg(link)) : ''

/** For share cards: from the QR image service, `size` px a side, if the build names one; else `qrImageUrl`. */
export const shareQrImageUrl = (link: string, size: number): string =>
  link && qrImageServiceUrl
    ? withQuery(qrImageServiceUrl, { size: `${size}x${size}`, margin: 0, data: link })
    : qrImageUrl(link)

/** The picture of `shareQrImageUrl` as a file, where it is made on the device. */
export const shareQrFile = (link: string): Blob | undefined =>
  !qrImageServiceUrl && qrMatrix(link) ? new Blob([qrSvg(link)], { type: 'image/svg+xml' }) : undefined
