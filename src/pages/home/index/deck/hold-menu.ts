import { proxyRefs, ref } from 'vue'
import { vibrateShort } from '@/platform/vibration'
import { askAction } from '@/shell/dialogs'
import { t } from '@/texts'
import type { Deck, DeckDoll } from './deck'

export interface Point {
  x: number
  y: number
}
export type HoldOption = 'pin' | 'opacity' | 'delete'
export const holdOptions: HoldOption[] = ['pin', 'opacity', 'delete']

export const holdOptionText = (option: HoldOption, { pinned }: DeckDoll) =>
  t(
    {
      pin: pinned ? 'home.holdUnpin' : 'home.holdPin',
      opacity: 'home.holdOpacity',
      delete: 'home.holdDelete',
    }[option],
  )

interface Place {
  left: number
  top: number
  width: number
}

/** Positions the menu above the press and inside the screen. */
export function holdMenuPlace(
  finger: Point,
  screen: { width: number; height: number; inset: number },
): Place {
  const width = Math.min(320, screen.width - 24)
  return {
    left: Math.max(12, Math.min(screen.width - width - 12, finger.x - width / 2)),
    top: Math.max(screen.inset + 8, Math.min(screen.height - 212, finger.y - 112)),
    width,
  }
}

/** The option under the finger: three columns in a band of the card. */
export function holdOptionAt({ x, y }: Point, { left, top, width }: Place): HoldOption | undefined {
  const [across, down] = [x - left, y - top]
  if (down < 2 || down > 68 || across < 2 || across > width - 2) return undefined
  const column = Math.floor((across - 10) / ((width - 20) / 3))
  return holdOptions[Math.max(0, Math.min(2, column))]
}

interface HoldMenu extends Place {
  doll: DeckDoll
  fingerX: number
  selected?: HoldOption
}

/** The menu of a long press: the finger stays down, slides to an option, and its release confirms. */
export function createHoldMenu(deck: Deck, choose: Record<HoldOption, (doll: DeckDoll) => void>) {
  const menu = ref<HoldMenu>()

  function select(finger: Point) {
    if (!menu.value) return
    const { doll, selected } = menu.value
    const found = holdOptionAt(finger, menu.value)
    const option = found === 'delete' && !doll.canDelete ? undefined : found
    if (option && option !== selected) vibrateShort()
    menu.value.selected = option
  }

  function run(option: HoldOption | undefined, doll: DeckDoll) {
    if (option && deck.dolls.some(({ agentId }) => agentId === doll.agentId)) choose[option](doll)
  }

  return proxyRefs({
    menu,
    select,
    open(finger: Point, screen: { width: number; height: number; inset: number }) {
      const doll = deck.current
      if (!doll) return
      menu.value = { doll, fingerX: finger.x, ...holdMenuPlace(finger, screen) }
      vibrateShort()
    },
    release(finger: Point) {
      select(finger)
      const { doll, selected } = menu.value!
      menu.value = undefined
      run(selected, doll)
    },
    /** The same options for a mouse or a keyboard, as a list that stays open. */
    async openAsList() {
      const doll = deck.current
      if (!doll) return
      const items = holdOptions.map(option => ({
        text: holdOptionText(option, doll),
        tone: option === 'delete' ? ('danger' as const) : undefined,
      }))
      run(holdOptions[await askAction({ title: doll.name, items })], doll)
    },
    cancel() {
      menu.value = undefined
    },
  })
}
