import { expect, test } from 'vitest'
import { storyFacts } from '../facts'
import { createText } from './text'

test.each(['opening', 'answer'])(
  'a line break tag ends a paragraph of the %s, and a line of a card',
  role => {
    const content = '雨停了。<br>她<BR />回头。<Letter><Content>给你<br/>再见</Content></Letter>'
    const facts = storyFacts({ state: { opening: role === 'opening' ? content : '' }, isTrial: false })
    const { entries } = createText({
      play: { facts, messages: [{ id: 1, role: 'assistant', content }] },
      panels: { hiddenIds: [] },
      turns: {},
    } as never)
    const shown = entries[0].items.map(item =>
      item.kind === 'para' ? item.para.segments[0].text : item.panel.values,
    )
    expect(shown).toEqual(['雨停了。', '她', '回头。', ['给你\n再见']])
  },
)
