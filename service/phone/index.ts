import { Hono } from 'hono'
import { bundleScript } from '../server/bundle'
import type { PhoneModel, PromptRequest } from './page/phone'

export type { PhoneModel }

const hostScript = '<script src="/phone/host.js"></script>'

/**
 * The local phone: a stand-in for `window.quenvaleHost`, added to the page when it is served and never built into
 * the app. The code that runs in the page is in `page/`. A test answers its prompts in the user's place:
 *
 *     service.phone.next('oauth.login', 'cancel')  // the next such prompt gets this answer and shows no dialog
 *     service.phone.prompts                        // every prompt so far, with its details
 */
export class Phone {
  readonly prompts: PromptRequest[] = []
  /** What the app told the phone without the user seeing it. */
  readonly events: PromptRequest[] = []
  readonly routes = new Hono()
  private readonly answers = new Map<string, string[]>()

  /** Without a model there is no host, as in a plain browser. */
  constructor(readonly model?: PhoneModel) {
    this.routes.get('/host.js', async context =>
      context.body(model ? `${await bundlePageCode()}\nlocalPhone.install('${model}')` : '', 200, {
        'Content-Type': 'text/javascript; charset=utf-8',
      }),
    )
    this.routes.post('/events', async context => {
      this.events.push(await context.req.json<PromptRequest>())
      return context.body(null)
    })
    this.routes.post('/prompts', async context => {
      const prompt = await context.req.json<PromptRequest>()
      this.prompts.push(prompt)
      return context.json({ answer: this.answers.get(prompt.name)?.shift() })
    })
  }

  next(prompt: string, answer: string) {
    this.answers.set(prompt, [...(this.answers.get(prompt) ?? []), answer])
  }

  /** The app's HTML with the host installed before any of the app's scripts runs. */
  addTo(html: string): string {
    return this.model ? html.replace('<script', `${hostScript}<script`) : html
  }
}

const bundlePageCode = () => bundleScript(new URL('./page/install.ts', import.meta.url), 'localPhone')
