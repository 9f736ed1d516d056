import type { QrMatrix } from '@/utils/media/qr'
import type { Box, Point, Size } from './geometry'
import type { Font } from './text'

export type Picture = CanvasImageSource & Size

/** A CSS colour, or a linear gradient with its colours evenly spaced. */
export type Fill = string | { from: Point; to: Point; colors: string[] }

/** One radius, or one for each corner clockwise from the top left. Limited to half of the shorter side. */
export type Radius = number | [number, number, number, number]

export interface RoundBox {
  box: Box
  radius?: Radius
}

export interface Paint {
  fill?: Fill
  stroke?: string
  /** 1 unless given. */
  lineWidth?: number
}

export type Shape =
  | ({ kind: 'box' } & RoundBox & Paint)
  | ({ kind: 'circle'; center: Point; radius: number } & Paint)
  | { kind: 'line'; from: Point; to: Point; stroke: string; lineWidth?: number }
  /** `at` lies on the baseline unless `baseline` says otherwise. */
  | {
      kind: 'text'
      text: string
      at: Point
      font: Font
      fill: Fill
      align?: CanvasTextAlign
      baseline?: CanvasTextBaseline
    }
  /** Covers its box unless `fit` says otherwise. Without a picture nothing is drawn. */
  | ({ kind: 'picture'; picture?: Picture; fit?: 'cover' | 'contain' } & RoundBox)
  /** The placeholder for a missing picture. */
  | ({ kind: 'stripes'; background: string; stripe: string } & RoundBox)
  /** The box includes a quiet zone of two modules. Without a matrix nothing is drawn. */
  | { kind: 'qr'; matrix?: QrMatrix; box: Box }
  | ({ kind: 'clip'; shapes: Shape[] } & RoundBox)
  /** Many small rectangles; several times faster to paint than as many boxes. */
  | { kind: 'specks'; specks: { box: Box; color: string }[] }
  /** A radial gradient whose last stop is transparent. */
  | { kind: 'glow'; center: Point; radius: number; stops: [offset: number, color: string][] }
  /** `path` is SVG path data. */
  | ({ kind: 'path'; path: string } & Paint)
  /** Its shapes have their origin at `at`, and are turned by `angle` (clockwise, in radians) and scaled. */
  | { kind: 'group'; at: Point; angle?: number; scale?: [x: number, y: number]; shapes: Shape[] }
  /** For shadows and the like. The context's state is restored afterwards. */
  | { kind: 'custom'; paint: (context: CanvasRenderingContext2D) => void }

/** What a layout returns: shapes in painting order, in units of its own. */
export interface Drawing extends Size {
  shapes: Shape[]
}

/** One line of text in the regular weight. */
export const textLine = (
  text: string,
  at: Point,
  size: number,
  fill: Fill,
  baseline?: CanvasTextBaseline,
  align?: CanvasTextAlign,
): Shape => ({ kind: 'text', text, at, font: { size }, fill, baseline, align })
