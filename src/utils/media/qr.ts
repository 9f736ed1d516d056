import { renderSVG } from 'uqr'

/** A QR picture of the link as an image address; empty for an empty link. */
export const qrImageUrl = (link = ''): string =>
  link.trim() && 'data:image/svg+xml,' + encodeURIComponent(renderSVG(link.trim(), { border: 2 }))
