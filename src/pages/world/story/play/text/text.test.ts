import { expect, test } from 'vitest'
import { storyFacts } from '../facts'
import { createText } from './text'

const card = '<Letter><br><Content>给你<br/>再见</Content></Letter>'

test.each([
  ['opening', {}],
  ['answer', { pattern: '<Letter><br><Content>([^]*)</Content></Letter>' }],
])(
  "a line break tag ends a paragraph of the %s and a line of a card, which keeps the author's design",
  (role, more) => {
    const content = `雨停了。<br>她<BR />回头。${card}`
    const opening = role === 'opening' ? content : ''
    const rule = { id: 'own', target: card, replace: { type: 'text', text: '$1' }, ...more }
    const facts = storyFacts({ state: { opening, regexPanels: [rule] }, isTrial: false })
    const { entries } = createText({
      play: { facts, messages: [{ id: 1, role: 'assistant', content }] },
      panels: { hiddenIds: [] },
      turns: {},
    } as never)
    const shown = entries[0].items.map(item =>
      item.kind === 'para' ? item.para.segments[0].text : [item.panel.id, ...item.panel.values],
    )
    expect(shown).toEqual(['雨停了。', '她', '回头。', ['own', '给你\n再见']])
  },
)
