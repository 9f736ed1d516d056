import type { Theme } from '@/utils/app/theme'

const palettes = {
  day: {
    bg: '#fffdf6',
    strong: '#23180f',
    muted: '#a08a5f',
    band: '#e8c88c',
    gold: '#b07b2e',
    pink: '#c4557e',
    pinkSoft: '#fbf3f6',
    green: '#5e8c5a',
    greenSoft: '#eff3e8',
    greenMuted: '#746857',
    card: '#fbf7ec',
    cell: '#fffdf6',
    line: '#f0e7ce',
    stripeA: '#f3ecdb',
    stripeB: '#ebe1cb',
  },
  night: {
    bg: '#1a2130',
    strong: '#e9e4da',
    muted: '#7c8296',
    band: '#c7a567',
    gold: '#c7a567',
    pink: '#e58bad',
    pinkSoft: '#2a2740',
    green: '#86bb80',
    greenSoft: '#1f2d2b',
    greenMuted: '#7c8296',
    card: '#232b3c',
    cell: '#1b2130',
    line: '#2a3346',
    stripeA: '#222a39',
    stripeB: '#1b222f',
  },
}

export type PosterPalette = typeof palettes.day

/** The colours of the posters for a link, the vault and the calendar. */
export const paletteOf = (theme: Theme): PosterPalette => palettes[theme]
