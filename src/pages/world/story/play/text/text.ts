import { useMemoize } from '@vueuse/core'
import { computed, proxyRefs } from 'vue'
import type { StoryMessage } from '@/api/modules/story-reader'
import { toText } from '@/features/story/json'
import { splitMessageBlocks, splitStreamingBlocks } from '@/features/story/markup/blocks'
import { listCardRoots } from '@/features/story/markup/grammar'
import {
  parseNarrationParagraphs,
  unifyLineEnds,
  type NarrationParagraph,
} from '@/features/story/narration/parser'
import type { Facts } from '../facts'
import type { Play } from '../play'
import type { Panels } from '../settings/panels'
import type { Turns } from '../turns/turns'
import {
  messageKey,
  withoutRepeatedPanels,
  type NarrationItem,
  type ShownPanels,
  type StoryMessageView,
} from './messages'

export type Text = ReturnType<typeof createText>

const toItem = (para: NarrationParagraph): NarrationItem => ({ kind: 'para', para })

/** Every card of the author's own text shows; a generated text may only use the kinds of cards that the author has. */
function narrationParser({ rules, slots, assets, lang, speakerNames, opening, openingMarkup }: Facts) {
  const allowedRoots = new Set(
    [openingMarkup, opening].flatMap(listCardRoots).map(root => root.toLowerCase()),
  )
  // A `<br>` would be dropped with the stray tags. What the rules look for must have the same line ends.
  const entries = rules.map(rule => ({
    ...rule,
    target: unifyLineEnds(toText(rule.target)),
    pattern: unifyLineEnds(toText(rule.pattern)),
  }))
  return (source: string, authored = false): NarrationItem[] => {
    const text = unifyLineEnds(source)
    const blocks = authored
      ? splitMessageBlocks(text, entries, slots, { assets, lang })
      : splitStreamingBlocks(text, entries, slots, { assets, lang, allowedRoots })
    return blocks.flatMap(block =>
      block.type === 'panel'
        ? { kind: 'panel', panel: block.panel }
        : parseNarrationParagraphs(block.text, { speakerNames }).map(toItem),
    )
  }
}

/** The play's messages as they are shown. A text is parsed once for as long as the story's facts stay the same. */
export function createText({ play, panels, turns }: { play: Play; panels: Panels; turns: Turns }) {
  const parseNarration = computed(() => narrationParser(play.facts))
  const parseFinished = computed(() => {
    const parse = parseNarration.value
    const opening = play.facts.opening.trim()
    return useMemoize((text: string) => parse(text, text.trim() === opening))
  })
  const parseTurn = useMemoize((text: string) =>
    parseNarrationParagraphs(text, { inferDialogueAfterInner: false }).map(toItem),
  )

  const entries = computed(() => {
    const messages: (StoryMessage & { undelivered?: boolean })[] = [...play.messages]
    // An undelivered turn is not part of the play, so the turn before it can still be edited.
    const lastTurn = messages.findLast(({ role }) => role === 'user')
    const { index: place = 0, ...pending } = turns.pendingTurn ?? {}
    if (turns.pendingTurn) messages.splice(place, 0, { role: 'user', ...pending })
    let panelsBefore: ShownPanels = new Map()

    return messages.map((message, index): StoryMessageView => {
      const isUser = message.role === 'user'
      const content = message.content ?? ''
      const parsed = isUser ? parseTurn(content) : parseFinished.value(content)
      const { items, shown } = withoutRepeatedPanels(parsed, panelsBefore, panels.hiddenIds)
      const view: StoryMessageView = {
        key: messageKey(message, index),
        id: message.id,
        role: isUser ? 'user' : 'narration',
        content,
        editable: !!message.editable,
        canEdit: !isUser || message === lastTurn,
        undelivered: message.undelivered,
        versionCount: message.versionCount ?? 1,
        versionIndex: message.versionIndex ?? 1,
        items,
        panelsBefore,
      }
      panelsBefore = shown
      return view
    })
  })

  /** The items of the beginning of a narration. */
  const parseTyped = (typed: string, { panelsBefore }: StoryMessageView) =>
    withoutRepeatedPanels(parseNarration.value(typed), panelsBefore, panels.hiddenIds).items

  return proxyRefs({ entries, parseNarration, parseTyped })
}
