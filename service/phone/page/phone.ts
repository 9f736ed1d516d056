import type { AppHost } from '../../../src/platform/host'

export type PhoneModel = 'android' | 'iphone'

/** The part of a prompt that tests see. */
export interface PromptRequest {
  /** "<facility>.<action>", by which a test scripts the answer. */
  name: string
  details?: unknown
}

export interface Prompt<Choice extends string> extends PromptRequest {
  title: string
  /** Button labels by answer. Every prompt can also be cancelled. */
  choices: Record<Choice, string>
}

export interface PagePhone {
  model: PhoneModel
  /** Asks what a phone's system or another app would ask: a test's scripted answer, or else a dialog. */
  prompt<Choice extends string>(prompt: Prompt<Choice>): Promise<Choice | 'cancel'>
  /** A test's scripted answer, if there is one. For hardware, which asks the user nothing. */
  scripted(request: PromptRequest): Promise<string | undefined>
  /** Tells the service of something that the user never sees, such as a call of an advertising SDK. */
  record(event: PromptRequest): void
  /** Picks the app's language from texts in the order zh-CN, zh-TW, en-US, ja-JP, ko-KR, ru-RU. */
  text(...texts: [string, string, string, string, string, string]): string
}

/** What the phone or another app answers with when it refuses. */
export class Failure extends Error {
  constructor(readonly code: string) {
    super(`simulated ${code}`)
  }
}

/** Waits with the app in the background, as it is while another app or the system settings are open. */
export async function inBackground<Result>(work: Promise<Result>): Promise<Result> {
  Object.defineProperty(document, 'hidden', { value: true, configurable: true })
  document.dispatchEvent(new Event('visibilitychange'))
  try {
    return await work
  } finally {
    Reflect.deleteProperty(document, 'hidden')
    document.dispatchEvent(new Event('visibilitychange'))
  }
}

/** The default export of each file in `facilities/`: its fields and plugins are merged into the host. */
export type Facility = (phone: PagePhone) => AppHost
