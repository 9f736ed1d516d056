import { inject, provide, ref, type InjectionKey } from 'vue'
import { currentToast } from '@/shell/toast'
import { isAgeQuestionOpen } from '@/features/account/age-question'
import { toggleDollPin } from '@/features/doll/doll-pins'
import { createAdding } from './dolls/adding'
import { createCheckin } from './controls/checkin'
import { createDeck } from './deck/deck'
import { createNavigation } from './navigation'
import { createDrawer } from './dolls/drawer'
import { createGuide } from './guide'
import { createHoldMenu } from './deck/hold-menu'
import { createIndicators } from './controls/indicators'
import { createIntimacy } from './controls/intimacy'
import { createOpacity } from './deck/opacity'
import { createRemoval } from './dolls/removal'
import { createStartup } from './startup'
import { createWelcome } from './controls/welcome'

/** Creates the modules of the home page and passes each what it depends on. */
export function createHome(firstId?: string) {
  const deck = createDeck(firstId)
  const opacity = createOpacity()
  const removal = createRemoval(deck, opacity.forget)
  const drawer = createDrawer(deck)
  const startup = createStartup()
  const adding = createAdding(deck, load)
  const helpOpen = ref(false)
  const isCovered = () =>
    [
      startup.shown,
      isAgeQuestionOpen.value,
      adding.open,
      drawer.isOpen,
      helpOpen.value,
      opacity.editor,
      removal.doll,
    ].some(Boolean)
  const guide = createGuide(deck, () => deck.loading || isCovered() || !!currentToast.value)

  async function load(options?: Parameters<typeof deck.load>[0]) {
    await deck.load(options)
    guide.schedule()
  }

  return {
    load,
    isCovered,
    helpOpen,
    deck,
    opacity,
    removal,
    drawer,
    startup,
    adding,
    guide,
    welcome: createWelcome(deck),
    holdMenu: createHoldMenu(deck, {
      pin: doll => toggleDollPin(doll.agentId),
      opacity: opacity.open,
      delete: removal.ask,
    }),
    navigation: createNavigation(deck),
    indicators: createIndicators(deck),
    intimacy: createIntimacy(deck),
    checkin: createCheckin(),
  }
}

type Home = ReturnType<typeof createHome>
const homeKey: InjectionKey<Home> = Symbol('home')

export const provideHome = (home: Home) => provide(homeKey, home)
export const useHome = (): Home => inject(homeKey)!
