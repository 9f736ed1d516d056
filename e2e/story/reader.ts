import type { Page } from 'playwright-core'
import type { LocalService } from '../../service'
import { playTurn, readableStory, startPlay } from '../../service/story/plays'
import { allStories } from '../../service/story/stories'
import type { StoryScript } from '../../src/api/modules/story'
import { button } from '../support/actions'

const beat = (what: string, ...options: string[]) => ({
  what,
  until: '',
  fork: options.length > 0,
  options: options.map(text => ({ text, hint: '' })),
})
const chapter = (title: string, beats: ReturnType<typeof beat>[]) => ({
  title,
  interval: '' as const,
  closing: '',
  sediment: '',
  avoid: [],
  beats,
})
const role = (id: string, name: string) => ({
  id,
  name,
  brief: '',
  setting: '',
  cast: 'model' as const,
  castable: true,
  primary: true,
})

/** Adds the published story 5900 with two chapters of three turns. The second turn is a fork and brings a card. */
export function addStory(service: LocalService, script: Partial<StoryScript> = {}) {
  const sample = structuredClone(readableStory(service, 5005))
  const content = {
    ...sample.content,
    title: '末班车',
    opening: '雨还在下。',
    openingMarkup: '<Clue><Title>旧车票</Title><Detail>背面有字</Detail><Confidence>3</Confidence></Clue>',
    characters: [role('a', '售票员'), role('b', '乘客')],
    chapters: [
      chapter('站台', [beat('车来了。'), beat('门开了。', '上车', '再等等'), beat('车开了。')]),
      chapter('终点', []),
    ],
    ...script,
  }
  allStories(service).unshift({ ...sample, id: 5900, title: content.title, content })
}

/** Adds the play 6900 of that story, with 月见 in its first role. */
export function addPlay(service: LocalService, turns: string[], script?: Partial<StoryScript>) {
  addStory(service, script)
  const play = startPlay(service, readableStory(service, 5900), { playId: 6900, castings: { a: '2001' } })
  for (const turn of turns) playTurn(service, play, turn)
  return play
}

export const playUrl = '/pages/world/story/play/index?playId=6900'
export const composer = (page: Page) => page.getByRole('textbox', { name: '写下你的回应' })
export const passages = (page: Page) => page.getByRole('log').getByRole('article')

export async function sendTurn(page: Page, text: string) {
  await composer(page).fill(text)
  await button(page, '发送').click()
}

/** Runs a step that brings a narration, and skips its typing. Needs the page's clock installed. */
export async function readAnswer(page: Page, step: () => Promise<unknown>) {
  await Promise.all([page.waitForFunction(() => document.querySelector('article[aria-busy=true]')), step()])
  await page.clock.runFor(15_000)
  await page.locator('article[aria-busy=true]').waitFor({ state: 'detached' })
}
