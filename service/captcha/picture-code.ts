import { randomInt } from 'node:crypto'
import { PNG } from 'pngjs'

type Point = [x: number, y: number]

const width = 240
const height = 88

/** The strokes of the digits in a box of 4 by 6; a stroke of two points is straight. */
const digits: Record<string, Point[][]> = Object.fromEntries(
  [
    '2: .1,1.4 .8,.3 2,0 3.4,.5 3.7,1.8 2.8,3.2 1.3,4.7 0,6 | 0,6 4,6',
    '3: .2,.7 1.7,0 3.3,.5 3.3,2 1.7,2.8 | 1.7,2.8 3.5,3.3 3.8,4.8 2.2,6 .1,5.3',
    '4: 2.9,6 2.9,0 | 2.9,0 0,4.1 | 0,4.1 4,4.1',
    '5: 3.5,0 .7,0 | .7,0 .4,2.7 | .4,2.7 2,2.2 3.6,3 3.7,4.7 2.2,6 .1,5.3',
    '6: 3.3,.3 1.6,1.1 .4,3.2 .5,5.1 2,6 3.6,5.1 3.6,3.6 2.1,2.8 .5,3.9',
    '7: 0,0 4,0 | 4,0 1.4,6',
    '8: 2,2.8 .6,2 .7,.6 2,0 3.3,.6 3.4,2 2,2.8 .3,3.9 .5,5.4 2,6 3.5,5.4 3.7,3.9 2,2.8',
  ].map(row => {
    const [digit, strokes] = row.split(': ')
    return [
      digit,
      strokes.split(' | ').map(stroke => stroke.split(' ').map(pair => pair.split(',').map(Number) as Point)),
    ]
  }),
)

/** A smooth curve through the points, as short segments. */
function smooth(points: Point[]): Point[] {
  if (points.length === 2) return points
  const at = (n: number) => points[Math.min(points.length - 1, Math.max(0, n))]
  return points.slice(1).flatMap((_, n) =>
    [0, 0.25, 0.5, 0.75, 1].map(t => {
      const [a, b, c, d] = [at(n - 1), at(n), at(n + 1), at(n + 2)]
      return [0, 1].map(
        k =>
          (2 * b[k] +
            (c[k] - a[k]) * t +
            (2 * a[k] - 5 * b[k] + 4 * c[k] - d[k]) * t ** 2 +
            (3 * b[k] - a[k] - 3 * c[k] + d[k]) * t ** 3) /
          2,
      ) as Point
    }),
  )
}

/** How much of a pixel a round stroke of this thickness covers. */
function coverage(x: number, y: number, line: Point[], thickness: number): number {
  let nearest = Infinity
  for (let n = 1; n < line.length; n++) {
    const [[ax, ay], [bx, by]] = [line[n - 1], line[n]]
    const [dx, dy] = [bx - ax, by - ay]
    const along = Math.min(1, Math.max(0, ((x - ax) * dx + (y - ay) * dy) / (dx * dx + dy * dy || 1)))
    nearest = Math.min(nearest, Math.hypot(x - ax - along * dx, y - ay - along * dy))
  }
  return Math.min(1, Math.max(0, thickness / 2 - nearest + 0.5))
}

/** Four digits written on patterned paper. */
export function drawPictureCode() {
  const names = Object.keys(digits)
  const code = Array.from({ length: 4 }, () => names[randomInt(names.length)]).join('')
  const ink = [...code].flatMap((digit, n) => {
    const turn = randomInt(-22, 23) / 100
    const size = randomInt(72, 88) / 10
    const left = 30 + n * 51
    const top = randomInt(16, 26)
    return digits[digit].map(stroke =>
      smooth(stroke).map(([x, y]): Point => {
        const [u, v] = [(x - 2) * size, (y - 3) * size]
        return [
          left + 14 + u * Math.cos(turn) - v * Math.sin(turn),
          top + 24 + u * Math.sin(turn) + v * Math.cos(turn),
        ]
      }),
    )
  })
  const waves = [0, 1, 2].map(() => {
    const [start, swing, phase] = [randomInt(10, height - 10), randomInt(8, 20), randomInt(0, 7)]
    return Array.from({ length: 25 }, (_, n): Point => [n * 10, start + swing * Math.sin(n / 3.2 + phase)])
  })
  const picture = new PNG({ width, height })
  const layers: [lines: Point[][], thickness: number, colour: number[], strength: number][] = [
    [waves, 9, [228, 207, 168], 0.5],
    [ink, 6.5, [125, 95, 47], 1],
    [waves.slice(0, 1), 2, [160, 126, 71], 0.7],
  ]
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) {
      let colour = [251, 245, 234].map(channel => channel - (y / height) * 9)
      for (const [lines, thickness, paint, strength] of layers) {
        const share = strength * Math.max(...lines.map(line => coverage(x, y, line, thickness)))
        colour = colour.map((channel, n) => channel + (paint[n] - channel) * share)
      }
      picture.data.set([...colour, 255], (y * width + x) * 4)
    }
  return { code, image: new Uint8Array(PNG.sync.write(picture)) }
}
