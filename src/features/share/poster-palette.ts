/** The colours that all share posters have in common, by theme. */
export const posterPalette = {
  day: {
    bg: '#fffdf6',
    strong: '#23180f',
    muted: '#a08a5f',
    gold: '#b07b2e',
    line: '#f0e7ce',
    stripeA: '#f3ecdb',
    stripeB: '#ebe1cb',
  },
  night: {
    bg: '#1a2130',
    strong: '#e9e4da',
    muted: '#7c8296',
    gold: '#c7a567',
    line: '#2a3346',
    stripeA: '#222a39',
    stripeB: '#1b222f',
  },
}
