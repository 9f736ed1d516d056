type Paint = string | CanvasGradient

interface Placement {
  x?: number
  y?: number
  /** Degrees, clockwise. */
  turn?: number
  scaleX?: number
  scaleY?: number
  opacity?: number
  /** A path outside of which nothing is drawn. */
  clip?: string
}

export type Brush = ReturnType<typeof createBrush>

/** Draws SVG path data on a canvas. */
export function createBrush(context: CanvasRenderingContext2D) {
  function group(
    { x = 0, y = 0, turn = 0, scaleX = 1, scaleY = 1, opacity = 1, clip }: Placement,
    draw: () => void,
  ) {
    context.save()
    context.translate(x, y)
    context.rotate((turn * Math.PI) / 180)
    context.scale(scaleX, scaleY)
    context.globalAlpha *= Math.max(0, Math.min(1, opacity))
    if (clip) context.clip(new Path2D(clip))
    draw()
    context.restore()
  }

  function fill(path: string, paint: Paint) {
    context.fillStyle = paint
    context.fill(new Path2D(path))
  }

  function withStops(gradient: CanvasGradient, colors: string[]) {
    colors.forEach((color, index) => gradient.addColorStop(index / (colors.length - 1), color))
    return gradient
  }

  const oval = (x: number, y: number, radiusX: number, radiusY: number, paint: Paint) =>
    fill(
      `M${x - radiusX} ${y}a${radiusX} ${radiusY} 0 1 0 ${2 * radiusX} 0a${radiusX} ${radiusY} 0 1 0 ${-2 * radiusX} 0`,
      paint,
    )

  return {
    group,
    fill,
    oval,
    line(path: string, paint: Paint, width: number) {
      Object.assign(context, { strokeStyle: paint, lineWidth: width, lineCap: 'round', lineJoin: 'round' })
      context.stroke(new Path2D(path))
    },
    /** Draws the right half, and again mirrored as the left. */
    bothSides(draw: (side: 1 | -1) => void) {
      for (const side of [1, -1] as const) group({ scaleX: side }, () => draw(side))
    },
    /** From top to bottom. */
    gradient: (top: number, bottom: number, ...colors: string[]) =>
      withStops(context.createLinearGradient(0, top, 0, bottom), colors),
    /** A spot that fades out towards its edge; `color` has six hex digits. */
    glow: (radius: number, color: string) =>
      oval(
        0,
        0,
        radius,
        radius,
        withStops(context.createRadialGradient(0, 0, 0, 0, 0, radius), [color, `${color}00`]),
      ),
  }
}
