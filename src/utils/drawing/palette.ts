/** The tokens of `src/styles/tokens.css` that pictures use: a canvas cannot read them. */
export const palette = {
  day: {
    page: '#f3eadf',
    surface: '#fffdf9',
    surface2: '#fbf5ea',
    line: '#e9dfcd',
    ink: '#2f2a22',
    ink2: '#6b6052',
    ink3: '#746857',
    gold: '#a07e47',
    onGold: '#fffdf6',
    goldSoft: '#e4cfa8',
    goldWash: '#f6ecd9',
  },
  night: {
    page: '#131722',
    surface: '#1c2130',
    surface2: '#232938',
    line: '#2e3546',
    ink: '#f2ebdf',
    ink2: '#b3b0a8',
    ink3: '#8d90a0',
    gold: '#ddba85',
    onGold: '#1a1c24',
    goldSoft: '#6b5a3d',
    goldWash: '#2a2a30',
  },
}
