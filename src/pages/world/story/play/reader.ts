import { inject, provide, reactive, watch, type InjectionKey } from 'vue'
import { onPageHide, onPageShow, usePageQuery, useSetPageQuery } from '@/shell/pages'
import { createIntro } from './intro/intro'
import { createNavigation } from './navigation'
import { createParagraphActions } from './paragraph/actions'
import { createPlay, playRoute } from './play'
import { createBackground } from './settings/background'
import { createDrawer } from './settings/drawer'
import { createPanels } from './settings/panels'
import { createPreferences } from './settings/preferences'
import { createVoices } from './settings/voices'
import { createScroll } from './text/scroll'
import { createSpeech } from './text/speech'
import { createText } from './text/text'
import { createTypewriter } from './text/typewriter'
import { createComposer } from './turns/composer'
import { createInspirations } from './turns/inspirations'
import { createTiles } from './turns/tiles'
import { createTurns } from './turns/turns'

const readerKey: InjectionKey<ReturnType<typeof createReader>> = Symbol('reader')

function createReader() {
  const query = usePageQuery(playRoute)
  const play = createPlay(query)
  const navigation = createNavigation(play)
  const preferences = createPreferences()
  const background = createBackground(play, query.cover)
  const panels = createPanels(play, background)
  const intro = createIntro(play)

  const scroll = createScroll()
  const typewriter = createTypewriter(() => preferences.pref.typeSpeed)
  const speech = createSpeech(play)
  const tiles = createTiles()
  const returnTurn = (text: string): void => composer.returnTurn(text)
  const turns = createTurns({ play, typewriter, scroll, tiles, returnTurn })
  const text = createText({ play, panels, turns })
  const inspirations = createInspirations(play, tiles)
  const composer = createComposer({ play, intro, turns, inspirations, tiles })
  const paragraph = createParagraphActions({ play, turns, text })

  const drawer = createDrawer({ play, preferences, background, tiles })
  const voices = createVoices(drawer)
  const sheets = reactive({ share: false, comments: false })

  // A settlement or a purchase changes the play. A turn that is out brings the newer state itself.
  onPageShow(() => turns.advancing || play.load())
  onPageHide(typewriter.stop)

  // So that a reload continues the play that this page has created.
  const setQuery = useSetPageQuery(playRoute)
  watch(
    () => play.playId,
    playId => setQuery({ playId }),
  )

  return {
    play,
    navigation,
    preferences,
    background,
    panels,
    intro,
    scroll,
    typewriter,
    speech,
    tiles,
    turns,
    text,
    inspirations,
    composer,
    paragraph,
    drawer,
    voices,
    sheets,
  }
}

export function provideReader() {
  const reader = createReader()
  provide(readerKey, reader)
  return reader
}

export const useReader = () => inject(readerKey)!
