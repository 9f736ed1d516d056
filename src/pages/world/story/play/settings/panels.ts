import { computed, proxyRefs, shallowRef } from 'vue'
import { api } from '@/api'
import { splitMessageBlocks } from '@/features/story/markup/blocks'
import { resolveListedAsset } from '@/features/story/theme/assets'
import { panelThemeStyle } from '@/features/story/theme/resolve'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { createOptimistic } from '@/utils/async/optimistic'
import { readList } from '@/utils/format/values'
import type { Play } from '../play'
import type { Background } from './background'

export type Panels = ReturnType<typeof createPanels>

/** The author's cards: their theme and pictures, and which of them the reader has hidden. */
export function createPanels(play: Play, background: Background) {
  const resolveAsset = (ref: string) =>
    ref === 'cover' ? background.url : resolveListedAsset(ref, play.facts.assets)
  const themeStyle = computed(() => panelThemeStyle(play.facts.theme, play.facts.assets, resolveAsset))

  const toggles = computed(() => {
    const { openingMarkup, opening, rules, slots, assets, lang } = play.facts
    const panels = [openingMarkup, opening]
      .flatMap(text => splitMessageBlocks(text, rules, slots, { assets, lang }))
      .flatMap(block => (block.type === 'panel' && block.panel.id ? block.panel : []))
    return panels.filter((panel, index) => panels.findIndex(({ id }) => id === panel.id) === index)
  })

  /** Replaces the play's list from the first toggle on. */
  const ownHiddenIds = shallowRef<string[]>()
  const hiddenIds = computed(() => ownHiddenIds.value ?? readList(play.state?.panelRegexOff))
  const optimistic = createOptimistic<string[]>()

  async function toggle(regexId: string, enabled: boolean) {
    const others = hiddenIds.value.filter(id => id !== regexId)
    try {
      await optimistic(play.playId, {
        from: hiddenIds.value,
        to: enabled ? others : [...others, regexId],
        show: ids => (ownHiddenIds.value = ids),
        async save() {
          const saved = await api.story.regexToggle({ playId: play.playId, regexId, enabled })
          return Array.isArray(saved) ? saved : undefined
        },
      })
    } catch (error) {
      showFailure(error, t('story.drawerPanelsFail'))
    }
  }

  return proxyRefs({ resolveAsset, themeStyle, toggles, hiddenIds, toggle })
}
