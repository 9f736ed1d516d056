import { loadPicture, type Box, type Picture, type Shape } from '@/utils/drawing'
import { qrImageUrl, qrMatrix } from '@/utils/media/qr'

export interface PosterQr {
  link: string
  picture?: Picture
}

/** Loads `source`, the QR picture that the screen shows for the link, unless it is the one made on the device. */
export const loadPosterQr = async (link: string, source: string): Promise<PosterQr> => ({
  link,
  picture: source === qrImageUrl(link) ? undefined : await loadPicture(source),
})

/** Without a picture the link's code is drawn, so a poster is never left without one. */
export const qrShape = ({ link, picture }: PosterQr, box: Box): Shape =>
  picture ? { kind: 'picture', picture, box, fit: 'contain' } : { kind: 'qr', matrix: qrMatrix(link), box }
