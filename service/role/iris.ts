/** The sample iris textures, drawn like hand-made glass eyes. */
const round = (value: number) => +value.toFixed(1)

/** A repeatable number from 0 to 1. */
const noise = (seed: number) => Math.abs((Math.sin(seed * 12.9898) * 43758.5453) % 1)

const repeat = (count: number, draw: (index: number) => string) =>
  Array.from({ length: count }, (_, index) => draw(index)).join('')

function fibres(count: number, from: number, to: number, color: string, width: number) {
  return repeat(count, index => {
    const [start, end] = [from + 14 * noise(index + to), to - 30 * noise(index + from)]
    const bend = 7 * noise(index + count) - 3.5
    return `<path d="M0 ${round(start)}Q${round(bend)} ${round((start + end) / 2)} 0 ${round(end)}"
      transform="rotate(${round(((index + noise(index)) * 360) / count)})" stroke="${color}"
      stroke-width="${width}" opacity="${round(0.15 + 0.45 * noise(index * 3))}"/>`
  })
}

const sparkle = (x: number, y: number, size: number) =>
  `<path d="M0-10Q1-1 10 0 1 1 0 10-1 1-10 0-1-1 0-10" transform="translate(${x} ${y}) scale(${size})" fill="#fff8e6"/>`

const stars = repeat(34, index => {
  const [angle, radius] = [index * 2.4, 54 + 56 * noise(index + 7)]
  const size = index % 6 ? 0.3 : 1
  return sparkle(round(radius * Math.cos(angle)), round(radius * Math.sin(angle)), size)
})

const pupils = {
  round: (color: string) => `<circle r="38" fill="${color}"/>`,
  cat: (color: string) => `<path d="M0-78Q42 0 0 78-42 0 0-78" fill="${color}"/>`,
  blossom: (color: string) =>
    repeat(
      5,
      index =>
        `<path d="M0 0Q-36-30-10-56L0-47 10-56Q36-30 0 0" transform="rotate(${index * 72})" fill="${color}"/>`,
    ) + sparkle(0, 0, 1.2),
  starry: (color: string) => `${stars}<circle r="36" fill="${color}"/>`,
}

export type IrisLook = [glow: string, body: string, rim: string, pupil: keyof typeof pupils]

export const drawIris = ([glow, body, rim, pupil]: IrisLook) => `
<svg xmlns="http://www.w3.org/2000/svg" width="500" height="500" viewBox="-125 -125 250 250">
  <radialGradient id="body"><stop offset=".28" stop-color="${glow}"/><stop offset=".62" stop-color="${body}"/><stop offset="1" stop-color="${rim}"/></radialGradient>
  <radialGradient id="glow"><stop stop-color="${glow}" stop-opacity=".85"/><stop offset="1" stop-color="${glow}" stop-opacity="0"/></radialGradient>
  <radialGradient id="rim"><stop offset=".82" stop-color="${rim}" stop-opacity="0"/><stop offset=".96" stop-color="${rim}"/></radialGradient>
  <linearGradient id="shade" x2="0" y2="1"><stop stop-color="${rim}" stop-opacity=".85"/><stop offset=".55" stop-color="${rim}" stop-opacity="0"/></linearGradient>
  <filter id="soft" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="5"/></filter>
  <circle r="125" fill="url(#body)"/>
  <ellipse cy="70" rx="76" ry="46" fill="url(#glow)"/>
  <g fill="none" stroke-linecap="round">${fibres(110, 44, 122, rim, 1.2)}${fibres(130, 48, 114, glow, 1)}${fibres(70, 12, 78, '#fff', 0.7)}</g>
  <circle r="125" fill="url(#shade)"/>
  <circle r="125" fill="url(#rim)"/>
  <g filter="url(#soft)" transform="scale(1.1)">${pupils[pupil === 'starry' ? 'round' : pupil](rim)}</g>
  ${pupils[pupil](pupil === 'blossom' ? rim : '#120f18')}
  <ellipse cx="-46" cy="-54" rx="19" ry="13" transform="rotate(-38 -46 -54)" fill="#fff" opacity=".88"/>
  <circle cx="50" cy="52" r="6" fill="#fff" opacity=".6"/>
</svg>`
