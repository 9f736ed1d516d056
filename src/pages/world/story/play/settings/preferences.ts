import { clamp } from '@vueuse/core'
import { computed, proxyRefs, reactive } from 'vue'
import type { StoryServicePref } from '@/api/modules/story-reader'
import { readStorage, writeStorage } from '@/platform/storage'
import { appTheme, type Theme } from '@/utils/app/theme'
import { isOn, readObject } from '@/utils/format/values'

export type StoryReadPref = Required<
  Pick<StoryServicePref, 'fontScale' | 'lineMode' | 'typeSpeed' | 'backgroundDepth' | 'textFullscreen'>
>
export type Preferences = ReturnType<typeof createPreferences>

const storageKey = 'story_read_pref'
const lineHeights = { compact: 1.62, cozy: 1.9, loose: 2.2 }

const clampDepthPercent = (value: unknown) =>
  value != null && Number.isFinite(Number(value)) ? clamp(Math.round(Number(value)), 0, 100) : 50

const toStep = (value: unknown) => clamp(Math.round(Number(value)) || 3, 1, 5)

/** Replaces what is missing or invalid in a stored record by the defaults. */
const toReadPref = (stored: Record<string, unknown>): StoryReadPref => ({
  fontScale: toStep(stored.fontScale),
  lineMode: stored.lineMode === 'compact' || stored.lineMode === 'loose' ? stored.lineMode : 'cozy',
  typeSpeed: toStep(stored.typeSpeed),
  backgroundDepth: clampDepthPercent(stored.backgroundDepth),
  textFullscreen: isOn(stored.textFullscreen),
})

const readTextStyle = ({ fontScale, lineMode }: StoryReadPref) => ({
  '--read-size': `calc(${16 + 4 * fontScale} * var(--rpx))`,
  '--read-leading': lineHeights[lineMode],
})

const shadeColors = {
  day: { upper: '255, 250, 246', lower: '255, 245, 238', glass: '255, 248, 243' },
  night: { upper: '8, 11, 24', lower: '7, 10, 20', glass: '7, 10, 20' },
}

function readerShadeVars({ backgroundDepth }: StoryReadPref, theme: Theme) {
  const { upper, lower, glass } = shadeColors[theme]
  const tint = (color: string, alpha: number) =>
    `rgba(${color}, ${Number(((alpha * backgroundDepth) / 100).toFixed(3))})`
  return {
    '--sp-shade-read': `linear-gradient(180deg, ${tint(upper, 0.18)} 0%, ${tint(upper, 0.42)} 35%, ${tint(upper, 0.66)} 40%, ${tint(lower, 0.84)} 87%, ${tint(lower, 0.84)} 100%)`,
    '--sp-glass': tint(glass, 0.56),
    '--sp-veil': 1 - (1 - backgroundDepth / 100) ** 3,
    '--sp-blur': `${backgroundDepth / 5}px`,
  }
}

/** How the text looks and moves. One record on the device serves all users and stories. */
export function createPreferences() {
  const pref = reactive(toReadPref(readObject(readStorage(storageKey))))

  function apply(change: Partial<StoryReadPref>, { persist = true } = {}) {
    Object.assign(pref, toReadPref({ ...pref, ...change }))
    if (persist) writeStorage(storageKey, pref)
  }

  return proxyRefs({
    pref,
    apply,
    textStyle: computed(() => readTextStyle(pref)),
    shadeStyle: computed(() => readerShadeVars(pref, appTheme.value)),
  })
}
