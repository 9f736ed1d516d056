import { createBrush, type Brush } from './brush'

/** Returns a parameter's value by its id without "Param". */
type Read = (name: string) => number

/** The origin is the doll's centre. */
export const dollSize = { width: 380, height: 680 }

const skin = '#fdeee3'
const skinShade = '#eecbb9'
const gold = '#dcb673'
const lace = '#fffaf1'
const lash = '#4a2422'
const hair = ['#cf634c', '#ad4136', '#822c2b']
const velvet = ['#a63a44', '#6f2230']

function drawLegs({ bothSides, fill, line, oval, gradient }: Brush) {
  bothSides(() => {
    fill('M12 190h36c0 46-6 80-10 118H19c-4-38-7-72-7-118', gradient(215, 270, '#cfb5a0', '#ead9c6'))
    fill('M17 300q11 9 23 0c6 12 9 20 7 27-3 8-32 8-34 0-1-8 1-16 4-27', '#55202a')
    line('M18 297h21', '#55202a', 3)
    oval(30, 317, 3, 3, gold)
  })
}

function drawDress({ bothSides, fill, line, oval, gradient }: Brush) {
  for (let step = -7; step <= 7; step++) oval(step * 18.5, 226 - step ** 2 * 0.52, 14, 15, lace)
  fill('M-34 30C-96 62-128 130-140 194Q0 250 140 194C128 130 96 62 34 30Z', gradient(30, 220, ...velvet))
  line('M-135 182Q0 236 135 182', gold, 2)
  fill('M-14 36C-34 90-46 160-50 218q50 8 100 0C46 160 34 90 14 36Z', gradient(30, 220, lace, '#f0dfc8'))
  for (const [y, width] of [
    [104, 32],
    [144, 40],
    [184, 46],
  ])
    line(`M${-width} ${y}q${width} 16 ${2 * width} 0`, '#e2c9a4', 2)
  bothSides(() => {
    line('M14 36C34 90 46 160 50 218', gold, 3)
    line('M46 70c22 34 36 76 42 116', '#00000018', 4)
  })
}

function drawBodice({ bothSides, fill, oval, gradient }: Brush) {
  fill('M-14-104h28v50h-28Z', gradient(-92, -66, skinShade, skin))
  fill('M-48-60Q0-78 48-60C50-20 38 8 35 36Q0 50-35 36C-38 8-50-20-48-60', gradient(-60, 40, ...velvet))
  for (const y of [-18, 0, 18]) oval(0, y, 3, 3, gold)
  bothSides(() => {
    fill('M0-60l14-12q20 2 30 10C40-36 12-34 0-60', lace)
    fill('M0 40c14-16 34-16 32-2s-16 12-32 2l20 34-12-2-6 10Z', gold)
  })
  oval(0, 40, 6, 6, '#c29a55')
  oval(0, -55, 8, 9, gold)
  oval(0, -55, 5, 6, '#b8283c')
}

/** `lift` goes from 0 (hanging) to 1 (hand raised). */
function drawArm({ group, fill, line, oval, gradient }: Brush, lift: number) {
  group({ x: 50, y: -48, turn: -20 - 38 * lift }, () => {
    line('M0 10v48', skin, 19)
    group({ y: 64, turn: -8 - 104 * lift }, () => {
      oval(0, 0, 9.5, 9.5, skinShade)
      fill('M-9 3q9 6 18 0L6 54H-6Z', skin)
      oval(0, 55, 6, 5, skinShade)
      fill('M-6 57H6c5 10 6 25-1 28-7 2-10-6-11-13-7 2-8-4 0-15', skin)
    })
    line('M-12 30q12 5 24 0', lace, 9)
    oval(0, 6, 22, 24, gradient(-18, 34, '#b5454e', velvet[1]))
  })
}

function drawEye({ group, fill, line, oval, gradient }: Brush, read: Read, side: 1 | -1) {
  const key = side > 0 ? 'L' : 'R'
  const open = Math.max(0, read(`Eye${key}Open`))
  const smile = read(`Eye${key}Smile`)
  const brow = -46 - 9 * read(`Brow${key}Y`)
  line(`M-15 ${brow + 2 + 9 * read(`Brow${key}Form`)}Q2 ${brow - 4} 19 ${brow + 3}`, '#a5543d', 2.4)
  if (open < 0.2) return line(`M-20 4Q1 ${16 - 34 * smile} 23 3l5-2`, lash, 4)

  const top = 8 - 42 * open
  const bottom = 26 - 11 * smile
  const lid = `M-21 4C-18 ${top} 19 ${top} 24 1`
  const outline = `${lid}C21 ${bottom} -16 ${bottom} -21 4`
  fill(outline, gradient(-22, 0, '#dccbc9', '#fffdfb'))
  group({ clip: outline }, () =>
    group({ x: 6 * side * read('EyeBallX'), y: -1 - 5 * read('EyeBallY'), scaleX: side }, () => {
      oval(0, 0, 16, 20, '#5c3213')
      oval(0, 0, 14.5, 18.5, gradient(-16, 18, '#56290f', '#c2822c', '#f9df9a'))
      oval(0, -1, 6.5, 9, '#381a0c')
      oval(-6, -8, 5, 5, '#fff')
      oval(6, 8, 2.2, 2.2, '#ffffffcc')
    }),
  )
  line(lid, lash, 4.5)
  line(`M23 0l7-5M20 ${top * 0.28}l7-6`, lash, 2.6)
}

function drawMouth({ group, fill, line, oval }: Brush, read: Read) {
  const open = Math.max(0, read('MouthOpenY'))
  const curve = 3 + 8 * read('MouthForm')
  const width = 9 + 3 * read('MouthForm') + 6 * (read('I') + read('E')) - 5 * (read('U') + read('O'))
  const upperLip = `M${-width} 0Q0 ${curve - 7 * open} ${width} 0`
  const depth = 0.75 * curve + 22 * open
  const outline = `${upperLip}C${width * 0.7} ${depth} ${-width * 0.7} ${depth} ${-width} 0`
  fill(outline, '#93363f')
  group({ clip: outline }, () => oval(0, depth * 0.8, 8, 6, '#e98b88'))
  line(outline, '#c65f5c', 2)
}

function drawBackHair({ bothSides, fill, line, gradient }: Brush) {
  bothSides(() => {
    fill(
      'M-1-134C78-134 124-84 122-6c-1 50 22 76 14 116-6 30 16 52 4 86-8 22-28 34-46 32 8-8 10-16 8-26-14 22-40 22-54 8H-1Z',
      gradient(-130, 220, ...hair),
    )
    line('M108 20c2 40 18 56 10 92s12 50 2 80', '#e68a7066', 3)
    fill('M-1 40h84c10 50-4 110-36 170H-1Z', '#5a1f1f55')
  })
}

function drawHead(brush: Brush, read: Read) {
  const { bothSides, group, fill, line, oval, gradient, glow } = brush
  // Nearer parts move further, which makes the flat head seem to turn.
  const atDepth = (depth: number) => ({ x: depth * read('AngleX'), y: -0.8 * depth * read('AngleY') })
  const face = 'M-94-30C-94-130 94-130 94-30 98 30 78 66 40 84Q0 104-40 84C-78 66-98 30-94-30'
  const fringe =
    'M-104 0C-116-90-66-128 0-128S116-90 104 0C92-12 80-34 74-54l-4 20C54-42 42-56 36-72l-3 34C18-44 6-56 0-74c-4 16-10 28-20 36-8-8-13-20-15-34-8 18-20 30-35 38l-4-20C-80-34-92-12-104 0'

  fill(face, skin)
  group({ clip: face }, () => {
    group({ y: 8, opacity: 0.6 }, () => fill(fringe, skinShade))
    group(atDepth(0.55), () => {
      bothSides(side => {
        group({ x: 57, y: 48, scaleY: 0.65, opacity: 0.45 + 0.55 * read('Cheek') }, () =>
          glow(28 + 6 * read('Cheek'), '#f28a84'),
        )
        group({ x: 43, y: 16 }, () => drawEye(brush, read, side))
      })
      oval(0, 44, 2.4, 1.7, '#dfa592')
      oval(50, 45, 1.8, 1.8, lash)
      group({ y: 61 }, () => drawMouth(brush, read))
    })
  })
  group(atDepth(0.22), () => {
    const paint = gradient(-130, 190, '#d66f55', ...hair.slice(1))
    bothSides(() =>
      fill('M86-50c26 10 26 60 16 98-8 30 8 52-6 80-6 10-16 14-24 12 18-26-2-46 8-82 8-30 8-60 6-108', paint),
    )
    fill(fringe, paint)
    line('M-72-76q10-14 24-20M-34-101q10-4 20-4M6-105q18 0 34 6', '#f9c9a299', 6)
    line('M-106-44C-98-150 98-150 106-44', velvet[1], 9)
    for (const turn of [-54, -36, -18, 0, 18, 36])
      group({ y: -14, turn }, () => oval(0, -109 - Math.abs(turn) / 18, 3, 3, lace))
    group({ x: 88, y: -78 }, () => {
      for (let petal = 0; petal < 5; petal++)
        group({ turn: petal * 72 }, () => oval(0, -14, 11, 14, gradient(-28, 0, lace, '#f2cfc0')))
      oval(0, 0, 6.5, 6.5, gold)
    })
  })
}

export function drawDoll(context: CanvasRenderingContext2D, read: Read) {
  const brush = createBrush(context)
  const { group, bothSides, glow } = brush
  const rise = 7 * read('Breath') + 1.2 * read('BodyAngleY')
  /** Bends at the waist. */
  const upperBody = (draw: () => void) =>
    group({ x: 0.6 * read('BodyAngleX'), y: 40 - rise, turn: 0.7 * read('BodyAngleZ') }, () =>
      group({ y: -40 }, draw),
    )
  /** Tilts at the neck. */
  const head = (tilt: number, draw: () => void) =>
    group({ y: -84, turn: tilt * read('AngleZ') }, () => group({ y: -92 }, draw))

  group({ y: 328, scaleY: 0.12, opacity: 0.3 }, () => glow(110, '#2a1810'))
  upperBody(() => head(0.35, () => drawBackHair(brush)))
  drawLegs(brush)
  group({ y: -rise, turn: -0.2 * read('BodyAngleZ') }, () => drawDress(brush))
  upperBody(() => {
    drawBodice(brush)
    head(0.5, () => drawHead(brush, read))
    bothSides(side => drawArm(brush, read(side > 0 ? 'ArmL' : 'ArmR') + 0.03 * read('Breath')))
  })
}
