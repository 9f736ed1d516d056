/** Size of a scene in its own units, the size at which the app draws it. */
export const sceneWidth = 300
export const sceneHeight = 180

interface DollColours {
  hair: [light: string, dark: string]
  dress: [light: string, dark: string]
  skin: string
  eyes: string
  flower: string
}

const gradient = (id: string, [from, to]: readonly [string, string], direction = 'x2="0" y2="1"') =>
  `<linearGradient id="${id}" x1="0" y1="0" ${direction}><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>`

/** A doll from the waist up, her face in the middle of the scene. */
const doll = ({ hair, dress, skin, eyes, flower }: DollColours) => `
  <defs>${gradient('hair', hair, 'x2="1" y2="1"')}${gradient('dress', dress)}</defs>
  <path d="M150 34c-27 0-38 21-37 47 1 31-11 57-7 99h88c4-42-8-68-7-99 1-26-10-47-37-47z" fill="url(#hair)"/>
  <path d="M142 108h16v16c0 6 10 8 20 12 14 6 18 24 20 44h-96c2-20 6-38 20-44 10-4 20-6 20-12z" fill="${skin}"/>
  <path d="M114 138c10-4 20 9 36 9s26-13 36-9c10 8 13 24 15 42h-102c2-18 5-34 15-42z" fill="url(#dress)"/>
  <path d="M114 138c10-4 20 9 36 9s26-13 36-9" fill="none" stroke="${flower}" stroke-width="1.2" opacity=".8"/>
  <path d="M150 44c-19 0-27 15-26 34 1 19 12 32 26 35 14-3 25-16 26-35 1-19-7-34-26-34z" fill="${skin}"/>
  <g fill="#eeb3a0" opacity=".5"><ellipse cx="134" cy="91" rx="6" ry="3.4"/><ellipse cx="166" cy="91" rx="6" ry="3.4"/></g>
  <g fill="${eyes}"><ellipse cx="138" cy="81" rx="4" ry="4.8"/><ellipse cx="162" cy="81" rx="4" ry="4.8"/></g>
  <g fill="#2a2420"><circle cx="138" cy="81.500" r="2"/><circle cx="162" cy="81.500" r="2"/></g>
  <g fill="#fff"><circle cx="139.400" cy="79.200" r="1.200"/><circle cx="163.400" cy="79.200" r="1.200"/></g>
  <path d="M132 79c2-5 10-5 12 0M156 79c2-5 10-5 12 0" fill="none" stroke="${hair[1]}" stroke-width="1.400" stroke-linecap="round"/>
  <path d="M150 88v4M145.500 101c3 2.400 6 2.400 9 0" fill="none" stroke="#c98474" stroke-width="1.300" stroke-linecap="round"/>
  <path d="M150 38c-24 0-33 19-31 44 5-17 15-26 31-29 16 3 26 12 31 29 2-25-7-44-31-44z" fill="url(#hair)"/>
  <path d="M122 58c-3 4-1 11 5 9-2 6 6 8 8 2 4 5 9-1 6-6 5-3 0-9-5-6-1-6-9-6-9-1-2-1-4 0-5 2z" fill="${flower}"/>`

const arch = (x: number, top: number, width: number, fill: string, line: string) => {
  const r = width / 2
  const path = (inset: number) =>
    `M${x + inset} 180V${top + r}a${r - inset} ${r - inset} 0 0 1 ${width - 2 * inset} 0v${180 - top - r}`
  return `<path d="${path(0)}" fill="${fill}" stroke="${line}" stroke-width="1.2"/>
    <path d="${path(5)}" fill="none" stroke="${line}" opacity=".5"/>`
}

const blossom = (x: number, y: number, r: number, petal: string, heart = '#fff6e2') =>
  [0, 72, 144, 216, 288]
    .map(
      turn =>
        `<ellipse cx="${x}" cy="${y - r}" rx="${r * 0.7}" ry="${r}" transform="rotate(${turn} ${x} ${y})" fill="${petal}"/>`,
    )
    .join('') + `<circle cx="${x}" cy="${y}" r="${r * 0.55}" fill="${heart}"/>`

const star = (x: number, y: number, r: number) =>
  `<path d="M${x} ${y - r}q${r * 0.16} ${r * 0.84} ${r} ${r}q${-r * 0.84} ${r * 0.16} ${-r} ${r}q${-r * 0.16} ${-r * 0.84} ${-r} ${-r}q${r * 0.84} ${-r * 0.16} ${r} ${-r}z"/>`

const morning = `
  <defs>${gradient('wall', ['#f8eedd', '#ecdcc2'])}${gradient('niche', ['#fffaf0', '#ead5b2'])}</defs>
  <rect width="300" height="180" fill="url(#wall)"/>
  <path d="${Array.from({ length: 13 }, (_, n) => `M${12 + n * 23} 0v180`).join('')}" stroke="#dcc7a2" opacity=".35"/>
  ${arch(90, 10, 120, 'url(#niche)', '#c9a26a')}
  <rect x="18" y="28" width="46" height="58" rx="23" fill="#fffaf0" stroke="#c9a26a" stroke-width="1.600"/>
  <path d="M20 74c10-14 18-12 24-5 6-7 12-8 18 2v2a23 23 0 0 1-42 1z" fill="#bfcfae"/><circle cx="48" cy="46" r="6" fill="#f0b98d"/>
  <rect x="0" y="140" width="84" height="6" rx="3" fill="#b98f58"/><path d="M30 140c-8-6-8-20-2-28h20c6 8 6 22-2 28z" fill="#7f9a8c"/>
  <path d="M38 112c-2-10-10-14-14-20M38 112c0-12 0-16 2-24M38 112c4-10 10-12 16-14" fill="none" stroke="#7d8a5c" stroke-width="1.600"/>
  ${blossom(23, 91, 6, '#e9a08c')}${blossom(41, 86, 7, '#f3c7a6')}${blossom(56, 97, 5.5, '#d98b86')}
  <path d="M300 0v180h-34c14-40 2-120-30-180z" fill="#e0b9a0"/><path d="M300 0v180h-14c8-60-6-130-24-180z" fill="#d2a389"/>
  <path d="M262 118c8 6 18 6 26 2" stroke="#c9a26a" stroke-width="4" fill="none" stroke-linecap="round"/>
  ${doll({ hair: ['#9a7657', '#6d5240'], dress: ['#fffaf2', '#e8d0ac'], skin: '#fdf3ea', eyes: '#7f9a8c', flower: '#c9a26a' })}`

const midnight = `
  <defs>${gradient('wall', ['#1b2136', '#141927'])}${gradient('niche', ['#4a5688', '#20273d'])}</defs>
  <rect width="300" height="180" fill="url(#wall)"/>
  ${arch(76, 6, 148, 'url(#niche)', '#d9b98c')}
  <path d="M194 31a18 18 0 1 1-8 31a19 19 0 0 0 8-31z" fill="#f6e3b8"/>
  <g fill="#f6e3b8">${star(98, 58, 5)}${star(112, 36, 3)}${star(206, 92, 4)}${star(93, 98, 3)}${star(30, 34, 4)}${star(272, 26, 5)}${star(254, 62, 3)}</g>
  <path d="M38 0v46" stroke="#d9b98c"/><path d="M24 50h28l4 34c0 8-36 8-36 0z" fill="#ecc27e"/><path d="M24 50h28M20 84c6 5 30 5 36 0M38 50v38" stroke="#a97a3e" fill="none" stroke-width="1.400"/>
  <circle cx="38" cy="68" r="30" fill="#f3cf8d" opacity=".14"/>
  <rect x="0" y="158" width="300" height="22" fill="#2b3250"/><path d="M0 158h300" stroke="#d9b98c" opacity=".6"/>
  <path d="M244 158c-4-24 2-38 12-44l-2-12 9 6h8l8-6-1 13c8 8 12 24 8 43z" fill="#0e1220"/><path d="M284 150c14 0 14-18 8-26" stroke="#0e1220" stroke-width="5" fill="none" stroke-linecap="round"/>
  <g fill="#e8c27c"><circle cx="262" cy="117" r="1.800"/><circle cx="272" cy="117" r="1.800"/></g>
  ${blossom(22, 150, 7, '#8d86c4')}${blossom(44, 154, 6, '#b7a7d9')}${blossom(64, 151, 5, '#7f8fd0')}
  ${doll({ hair: ['#a3a9cf', '#5d638d'], dress: ['#656da0', '#323a5c'], skin: '#f3e5d6', eyes: '#7f8fd0', flower: '#e3c08b' })}`

const garden = `
  <defs>${gradient('sky', ['#e3efe4', '#fbf0dc'])}${gradient('hill', ['#b9cfae', '#8fb08c'])}</defs>
  <rect width="300" height="180" fill="url(#sky)"/><circle cx="238" cy="40" r="20" fill="#f6c99b"/><circle cx="238" cy="40" r="30" fill="#f6c99b" opacity=".3"/>
  <g fill="#fffdf6"><path d="M22 44a10 10 0 0 1 18-7 13 13 0 0 1 24 5 8 8 0 0 1 2 16H26a8 8 0 0 1-4-14z"/><path d="M262 78a7 7 0 0 1 12-5 9 9 0 0 1 17 3 6 6 0 0 1 1 11h-28a6 6 0 0 1-2-9z"/></g>
  <path d="M0 112c40-26 90-22 130 4 50-26 120-24 170-2v66H0z" fill="url(#hill)"/><path d="M0 146c60-18 110-8 150 6 50-18 100-14 150-4v32H0z" fill="#7c9f7c"/>
  <path d="M36 150V104" stroke="#8b6a4a" stroke-width="5" stroke-linecap="round"/><circle cx="36" cy="92" r="22" fill="#e9a3a0"/><circle cx="22" cy="104" r="14" fill="#f0bdb4"/><circle cx="52" cy="102" r="15" fill="#dd8f92"/>
  <path d="M238 152v-34l22-20 22 20v34z" fill="#fff6e6"/><path d="M232 120l28-26 28 26" fill="none" stroke="#b5654a" stroke-width="6" stroke-linejoin="round" stroke-linecap="round"/><path d="M253 152v-16a7 7 0 0 1 14 0v16z" fill="#a07e47"/>
  ${blossom(84, 162, 6, '#fff2dc', '#e8b04f')}${blossom(216, 166, 6, '#f7d6cf', '#e8b04f')}${blossom(14, 168, 5, '#fff2dc', '#e8b04f')}${blossom(62, 172, 5, '#f7d6cf', '#e8b04f')}${blossom(290, 168, 6, '#fff2dc', '#e8b04f')}
  ${doll({ hair: ['#6f7d5f', '#46543f'], dress: ['#f7fbf0', '#c9dcbd'], skin: '#fdf1e6', eyes: '#8a6a45', flower: '#e58f7c' })}`

const teaTime = `
  <defs>${gradient('wall', ['#f7ddd3', '#eec3b7'])}${gradient('niche', ['#fff3ea', '#f0cdbf'])}</defs>
  <rect width="300" height="180" fill="url(#wall)"/>
  <g fill="#fff6ee" opacity=".5">${[20, 60, 240, 280].flatMap((x, n) => [14, 54, 94].map(y => star(x, y + (n % 2) * 20, 5))).join('')}</g>
  ${arch(96, 14, 108, 'url(#niche)', '#c98a6e')}
  <path d="M0 150c70-12 230-12 300 0v30H0z" fill="#fffaf2"/><path d="M0 150c70-12 230-12 300 0" fill="none" stroke="#d9a58d" stroke-width="1.400"/>
  <path d="M26 148c-14-10-12-36 8-42h24c18 6 20 32 6 42z" fill="#8e5350"/><path d="M64 118c14-6 16 4 14 14" stroke="#8e5350" stroke-width="5" fill="none" stroke-linecap="round"/><path d="M28 136c-12-2-8-20-20-24l4-4c14 2 12 12 20 12z" fill="#8e5350"/><path d="M34 106c2-8 22-8 24 0" fill="#a86761"/><circle cx="46" cy="98" r="3.500" fill="#e4b56e"/>
  ${blossom(44, 128, 6, '#f5cfc0')}
  <path d="M230 146h50M255 146v-14" stroke="#c9a26a" stroke-width="3" stroke-linecap="round"/><path d="M226 132h58" stroke="#c9a26a" stroke-width="4" stroke-linecap="round"/>
  <path d="M234 130v-20c0-6 42-6 42 0v20z" fill="#fff3e0"/><path d="M234 112c4 10 8 10 11 0 3 12 8 12 11 0 3 10 8 10 11 0 3 8 6 8 9 0v-4c0-7-42-7-42 0z" fill="#e58f7c"/><circle cx="255" cy="99" r="5" fill="#c2453f"/><path d="M255 94c1-5 4-7 8-8" stroke="#7d8a5c" fill="none" stroke-width="1.400"/>
  ${doll({ hair: ['#a85a53', '#6f3733'], dress: ['#f9d9cd', '#dba093'], skin: '#fdf1e6', eyes: '#7a5a48', flower: '#e4b56e' })}`

/** Pictures for the behaviour puzzles: a doll in four moods of the day. */
export const scenes = [morning, midnight, garden, teaTime]
