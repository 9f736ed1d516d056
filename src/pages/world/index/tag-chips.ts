import { clamp } from '@vueuse/core'

// In rpx.
const screen = 750
const allButton = 118
const gap = 12
const moreButton = 134

function getTagWidth(text: string) {
  const units = [...text].reduce((sum, character) => sum + (character.codePointAt(0)! <= 0xff ? 0.56 : 1), 0)
  return clamp(Math.ceil(26 * units + 42), 82, 158)
}

function calculateVisibleTagCount(tags: string[], textScale: number) {
  let count = 0
  let width = -gap
  for (const tag of tags.slice(0, 4)) {
    width += gap + getTagWidth(tag)
    if (width + (count + 1 < tags.length ? moreButton : 0) > screen / textScale - allButton) break
    count++
  }
  return Math.max(1, count)
}

/** The tags that stand in the row, always with the chosen one, and those behind "more". */
export function splitTags(tags: string[], chosen: string, textScale = 1) {
  const count = calculateVisibleTagCount(tags, textScale)
  const visible = (tags.indexOf(chosen) < count ? tags : [chosen, ...tags]).slice(0, count)
  return { visible, hidden: tags.filter(tag => !visible.includes(tag)) }
}
