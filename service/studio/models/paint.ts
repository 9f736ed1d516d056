/** sRGB red, green and blue, and opacity, each from 0 to 1. */
export type Rgba = [number, number, number, number]
/** A picture as a function of UV coordinates. */
export type Paint = (u: number, v: number) => Rgba
/** A colour and its opacity at one point. */
export type Coat = [color: string, opacity: number]

/** Lays the coats over each other, the first at the bottom. */
export function layer(...coats: Coat[]): Rgba {
  let [red, green, blue, alpha] = [0, 0, 0, 0]
  for (const [color, opacity] of coats) {
    if (opacity < 0.002) continue
    const value = parseInt(color.slice(1), 16)
    alpha += opacity * (1 - alpha)
    red += ((value >> 16) / 255 - red) * (opacity / alpha)
    green += (((value >> 8) & 255) / 255 - green) * (opacity / alpha)
    blue += ((value & 255) / 255 - blue) * (opacity / alpha)
  }
  return [red, green, blue, alpha]
}

/** 1 where `value` is below `limit` and 0 above it, with an edge that is `blur` wide on either side. */
export function below(value: number, limit: number, blur: number): number {
  const t = Math.min(1, Math.max(0, (limit + blur - value) / (2 * blur)))
  return t * t * (3 - 2 * t)
}

/** A soft spot around the origin. */
export const spot = (x: number, y: number, width: number, height = width) =>
  Math.exp(-((x / width) ** 2) - (y / height) ** 2)

/** A sharp disc around the origin. */
export const dot = (x: number, y: number, radius: number) => below(Math.sqrt(x * x + y * y), radius, 0.015)
