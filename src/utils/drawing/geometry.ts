export interface Size {
  width: number
  height: number
}

export interface Box extends Size {
  x: number
  y: number
}

export type Point = [x: number, y: number]

export const box = (x: number, y: number, width: number, height: number): Box => ({ x, y, width, height })

/**
 * Where a picture lies when it is centred on an area: "cover" overflows the area, "contain" stays inside it.
 * A picture of unknown size is stretched.
 */
export function fitBox(picture: Size, area: Box, fit: 'cover' | 'contain'): Box {
  if (!picture.width || !picture.height) return area
  const pick = fit === 'cover' ? Math.max : Math.min
  const scale = pick(area.width / picture.width, area.height / picture.height)
  const [width, height] = [picture.width * scale, picture.height * scale]
  return box(area.x + (area.width - width) / 2, area.y + (area.height - height) / 2, width, height)
}
