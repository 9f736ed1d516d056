/**
 * Maps a review status to a badge's text key and tone. The draft names serve both the draft check
 * and the badge table, but an empty status is a draft for the badge only. Statuses are compared
 * exactly, so callers must pass them in lower case.
 */
const draftStates = ['draft', 'temporary', 'temp', 'unsubmitted', 'wait_submit']

export const isLive2dDraftStatus = (status: string) => draftStates.includes(status)

const badges = [
  { states: ['', ...draftStates], text: 'roleConfig.live2d.statusDraft', tone: 'gold' },
  { states: ['approved', '1'], text: 'roleConfig.live2d.statusApproved', tone: 'ok' },
  { states: ['rejected', '2'], text: 'roleConfig.live2d.statusRejected', tone: 'bad' },
  { states: ['disabled', '0'], text: 'roleConfig.live2d.statusDisabled', tone: 'plain' },
  { states: ['deleted'], text: 'roleConfig.live2d.statusDeleted', tone: 'plain' },
] as const
/**
 * Used for each status that the table lacks, including the 'pending' set after a save.
 */
const pending = { text: 'roleConfig.live2d.statusPending', tone: 'gold' } as const

export const badgeOf = (status: string) =>
  badges.find(({ states }) => states.some(state => state === status)) ?? pending
