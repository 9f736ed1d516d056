import type { PanelAsset } from '../../src/api/modules/story'
import type { Line } from '../language'
import { rejectedWord, textsOf } from './checks'
import type { Story } from './stories'

const storyReviewMs = 30_000
const assetReviewMs = 3000
const timers = new WeakMap<Story, NodeJS.Timeout>()

/** Also ends a running review. */
export function setStatus(story: Story, status: string, auditReason: Line | null = null) {
  clearTimeout(timers.get(story))
  Object.assign(story, { status, auditReason, updateDate: Date.now() })
}

export function requestReview(story: Story) {
  setStatus(story, 'pending')
  timers.set(story, setTimeout(() => finishReview(story), storyReviewMs).unref())
}

export function finishReview(story: Story) {
  if (textsOf(story.content).some(([, text]) => text.includes(rejectedWord)))
    return setStatus(story, 'rejected', {
      zh: `内容涉及「${rejectedWord}」`,
      en: `The text contains “${rejectedWord}”`,
    })
  setStatus(story, 'published')
  story.version = (story.version ?? 0) + 1
}

export function addAsset(story: Story, objectPath: string) {
  const asset: PanelAsset = { ref: objectPath, objectPath, auditStatus: 'pending' }
  story.assets.push(asset)
  setTimeout(() => (asset.auditStatus = 'approved'), assetReviewMs).unref()
}
