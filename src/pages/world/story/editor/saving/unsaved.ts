import type { Id } from '@/api/call'
import { ApiError, failureText } from '@/api/http'
import type { Script } from '@/features/story/script'
import { randomId } from '@/platform/random'
import { openPage } from '@/shell/pages'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { askToDiscard } from '../dialogs'

/** A script whose editor has closed without it being saved. */
export interface UnsavedStory {
  id?: Id
  owner?: string
  engine: string
  status: string
  script: Script
  /** Why its last save failed. */
  error: unknown
}

const held = new Map<string, UnsavedStory>()
const lateSaves = new Map<string, Promise<unknown>>()

function reasonOf({ error, script }: UnsavedStory) {
  const hasSignedInSince = error instanceof ApiError && error.isUnauthorized && userStore.isLoggedIn()
  return error && !hasSignedInSince
    ? failureText(error, t('story.saveFail'))
    : t('story.unsavedTip', [script.title || t('story.untitled')])
}

/** Asks on whatever page is shown, until the user has discarded the story or is back in an editor with it. */
export async function offerUnsavedStory(story: UnsavedStory) {
  const key = randomId()
  held.set(key, story)
  while (!(await askToDiscard(reasonOf(story)))) {
    const query = { id: story.id, engine: story.engine, unsaved: key }
    if (await openPage('pages/world/story/editor/index', query)) return
  }
  held.delete(key)
}

export function takeUnsavedStory(key = '') {
  const story = held.get(key)
  held.delete(key)
  return story
}

/** Notes a save that outlives its editor. An editor that loaded the story meanwhile would show the old text. */
export function trackLateSave(id: Id, save: Promise<unknown>) {
  lateSaves.set(String(id), save)
  void save.then(() => lateSaves.delete(String(id)))
}

export const waitForLateSave = (id: Id) => lateSaves.get(String(id))
