/** Sample photos, drawn from a subject and a colour: "vault/sample/dress-8c3b4a.svg". */
const skin = '#f8e9dc'
/**
 * Shared by the stands, the clasps and the arch behind every subject.
 */
const gold = '#c9a667'
/**
 * Two ready-made attributes to insert into a tag. The dark tone is translucent, so it shades
 * whatever colour lies beneath it.
 */
const shade = 'fill="#2a1c10" opacity=".14"'

/**
 * Draws neck, head, eyes, cheeks and mouth around the centre line x = 200. One template makes both
 * eyes, at 178 and 222. The cheeks sit 1.3 times as far from the centre: for 178 that is 200 - 22
 * × 1.3 = 171.4, and for 222 it is 228.6.
 */
const face = (iris: string) => `
  <path d="M186 196h28v42q-14 10-28 0z" fill="#ecd6c4"/>
  <path d="M148 138c0-74 104-74 104 0 0 40-26 72-52 76-26-4-52-36-52-76z" fill="${skin}"/>
  ${[178, 222]
    .map(
      x => `<ellipse cx="${x}" cy="150" rx="12" ry="9" fill="#fff"/><circle cx="${x}" cy="150" r="8" fill="${iris}"/>
  <circle cx="${x}" cy="150" r="3.5" fill="#2a2024"/><circle cx="${x + 3}" cy="147" r="2" fill="#fff"/>
  <path d="M${x - 14} 149q14-15 28 0M${x - 11} 130q11-5 22 0" fill="none" stroke="#5b4238" stroke-width="1.8" stroke-linecap="round"/>
  <ellipse cx="${200 + (x - 200) * 1.3}" cy="172" rx="11" ry="6" fill="#f0a9a0" opacity=".45"/>`,
    )
    .join('')}
  <path d="M192 188q4-4 8-1 4-3 8 1-8 8-16 0z" fill="#d9837c"/>`

/**
 * Each entry returns an SVG fragment for a canvas of 400 by 300, with `color` including its '#'.
 * Later shapes cover earlier ones, so their order matters. The keys appear in photo paths and must
 * consist of word characters, or the pattern in `drawSamplePhoto` won't match them.
 */
const subjects = {
  head: (color: string) => `<path d="M152 262c0-20 20-28 48-28s48 8 48 28z" fill="${gold}"/>${face(color)}`,
  // The hair is drawn twice: the mass behind first, then the fringe over the skin-coloured oval.
  // Swapping them would hide the fringe.
  wig: (color: string) => `
    <path d="M196 200h8v56h-8zM168 262q32-16 64 0z" fill="${gold}"/>
    <path d="M134 136c0-96 132-96 132 0 0 36 16 62 6 100q-22 12-44-6h-56q-22 18-44 6c-10-38 6-64 6-100z" fill="${color}"/>
    <path d="M166 150h68l-6 80h-56z" ${shade}/><ellipse cx="200" cy="150" rx="40" ry="54" fill="${skin}"/>
    <path d="M152 156c-8-92 104-92 96 0-18-10-34-28-42-48-10 22-32 40-54 48z" fill="${color}"/>
    <path d="M164 98q18-18 44-16M144 160q0 30-6 60M256 160q0 30 6 60" fill="none" stroke="#fff" stroke-opacity=".3" stroke-width="3" stroke-linecap="round"/>`,
  // One eye is drawn around the origin and placed twice by a transform. The smaller one comes
  // first, so the larger one overlaps it.
  eyes: (color: string) =>
    `<path d="M124 262q-14-34 14-56 62-20 124 0 28 22 14 56z" fill="#8d7458"/><path d="M124 262h152v-8H124z" fill="${gold}"/>` +
    ['translate(226 168) rotate(24) scale(.86)', 'translate(180 196) rotate(-18)']
      .map(
        place => `<g transform="${place}"><circle cx="2" cy="5" r="41" ${shade}/><circle r="40" fill="#fffaf0"/>
    <circle cy="-5" r="30" fill="${color}" stroke="#2a2024" stroke-opacity=".4" stroke-width="3"/>
    <circle cy="-5" r="19" fill="none" stroke="#fff" stroke-opacity=".35" stroke-width="14" stroke-dasharray="1.2 3"/>
    <circle cy="-5" r="9" fill="#2a2024" opacity=".8"/><path d="M4-30q16 4 20 20" fill="none" stroke="#fff" stroke-opacity=".8" stroke-width="4" stroke-linecap="round"/></g>`,
      )
      .join(''),
  dress: (color: string) => `
    <path d="M200 76V62q12-8 2-14M168 88l32-14 32 14" fill="none" stroke="${gold}" stroke-width="3" stroke-linecap="round"/>
    <path d="M130 236q70 40 140 0l4 12q-74 34-148 0z" fill="#fffaf0"/>
    <path d="M180 82q20 16 40 0c26 0 36 24 26 36l-22-4-4 28c30 20 46 56 52 94q-72 34-144 0c6-38 22-74 52-94l-4-28-22 4c-10-12 0-36 26-36z" fill="${color}"/>
    <path d="M188 148q-18 44-20 100l12 2q0-54 8-102zM212 148q18 44 20 100l-12 2q0-54-8-102z" ${shade}/>
    <path d="M180 82q4 24 20 10 16 14 20-10-20 14-40 0z" fill="#fffaf0"/>
    <path d="M179 137h42v8h-42zM200 141l-16-11v22zM200 141l16-11v22z" fill="${gold}"/>`,
  // The limbs are thick strokes and the torso is a filled path, so the colour is needed as both
  // stroke and fill.
  body: (color: string) => `
    <g fill="none" stroke="${color}" stroke-linecap="round" stroke-linejoin="round">
    <path d="M174 92l-16 42-8 40M226 92l16 42 8 40" stroke-width="11"/><path d="M189 166l-3 46v44M211 166l3 46v44" stroke-width="16"/></g>
    <path d="M194 64h12v16l22 8c-4 22-14 30-14 48q12 16 8 34h-44q-4-18 8-34c0-18-10-26-14-48l22-8z" fill="${color}"/>
    <path d="M182 118q18 8 36 0M180 160l20 12 20-12M179 212h14M207 212h14M153 132l10 4M247 132l-10 4" fill="none" stroke="#8a6a4c" stroke-opacity=".5" stroke-width="1.6"/>`,
  // The same shoe twice; the second copy is shifted right and down and lies in front.
  shoes: (color: string) =>
    ['translate(-34 -14)', 'translate(26 0)']
      .map(
        move => `<g transform="${move}"><path d="M150 146h50l-2 58c14 20 58 16 60 44h-112c-6-30 8-54 4-102z" fill="${color}" stroke="#fff" stroke-opacity=".25"/>
    <path d="M146 246h114v8h-70l-16-2v10h-26z" fill="#4a3828"/><path d="M147 140h56v12h-56z" fill="#fffaf0"/>
    <path d="M186 166h12M186 180h12M186 194h12M190 210l10-5" stroke="${gold}" stroke-width="3" stroke-linecap="round"/></g>`,
      )
      .join(''),
  trunk: (color: string) => `
    <path d="M176 154v-14q24-16 48 0v14" fill="none" stroke="#6b4e32" stroke-width="7"/>
    <rect x="118" y="152" width="164" height="108" rx="14" fill="${color}"/><path d="M118 186h164v4H118zM146 152h12v108h-12zM242 152h12v108h-12z" ${shade}/>
    <path d="M143 180h18v16h-18zM239 180h18v16h-18z" fill="${gold}"/><circle cx="200" cy="190" r="8" fill="${gold}"/>`,
}
/**
 * Follows the keys above, so a new drawing becomes a valid subject without further changes.
 */
export type Subject = keyof typeof subjects

/** Left, top, width and height of the part that a photo shows. */
const frames = { wide: [0, 0, 400, 300], square: [65, 30, 270, 270], tall: [92, 12, 216, 288] }
export type Frame = keyof typeof frames

/**
 * The inverse of `drawSamplePhoto`, and the two must change together. `color` is six lowercase hex
 * digits without '#'. ('dress', '8c3b4a', 'square') gives 'vault/sample/dress-8c3b4a-square.svg';
 * without a frame the suffix is left out, which is read back as 'wide'.
 */
export const samplePhoto = (subject: Subject, color: string, frame?: Frame) =>
  `vault/sample/${subject}-${color}${frame ? `-${frame}` : ''}.svg`

/** Undefined for any path but a sample photo's. */
export function drawSamplePhoto(path: string): string | undefined {
  // The pattern covers the whole path, so only a word, six hex digits and a known frame get
  // through. If it doesn't match, the empty array leaves `subject` undefined.
  const [, subject, hex, frame = 'wide'] =
    /^vault\/sample\/(\w+)-([\da-f]{6})(?:-(wide|square|tall))?\.svg$/.exec(path) ?? []
  // Looks at own keys only, so an inherited name such as `constructor` is refused, and so is an
  // undefined subject.
  if (!Object.hasOwn(subjects, subject)) return
  const box = frames[frame as Frame]
  // The view box crops the full scene, and the size is three times the box: 'square' shows 270 by
  // 270 units at 810 by 810 pixels.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${box.join(' ')}" width="${3 * box[2]}" height="${3 * box[3]}">
  <rect width="400" height="300" fill="#e9dcc8"/><rect width="400" height="300" fill="#${hex}" opacity=".22"/>
  <path d="M96 300V136a104 104 0 0 1 208 0v164z" fill="${subject === 'body' ? '#8a7358' : '#fffaf0'}" fill-opacity=".5" stroke="${gold}" stroke-opacity=".6"/>
  <path d="M0 256h400v44H0z" fill="#c9ad88"/><ellipse cx="200" cy="263" rx="86" ry="8" ${shade}/>
  ${subjects[subject as Subject](`#${hex}`)}</svg>`
}
