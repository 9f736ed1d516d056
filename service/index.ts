import { readFile } from 'node:fs/promises'
import { voiceCallsOf } from './chat/call'
import { chatOf } from './chat/chat'
import { live2dFiles } from './live2d/files'
import { Phone, type PhoneModel } from './phone'
import { routes } from './routes'
import { Service, type ServiceOptions } from './service'

/** The local service with all its routes. Every test starts its own: `await new LocalService().listen()`. */
export class LocalService extends Service {
  /** Scripts the conversation socket. */
  readonly chat = chatOf(this)
  /** Scripts voice calls. */
  readonly calls = voiceCallsOf(this)
  readonly phone: Phone

  constructor({ phone, ...options }: ServiceOptions & { phone?: PhoneModel } = {}) {
    super(options)
    this.phone = new Phone(phone)
    this.app.route('/phone', this.phone.routes)
    this.app.route('/', live2dFiles(this))
    this.app.get('/', async context => {
      const page = await this.sendAppFile(context)
      if (!page.ok) return page
      // The empty page of `npm run bench -- start` has no policy.
      const policy = await readFile(`${options.dist}/content-security-policy.txt`, 'utf8').catch(
        () => undefined,
      )
      if (policy) context.header('Content-Security-Policy', policy)
      return context.html(this.phone.addTo(await page.text()))
    })
    for (const register of routes) register(this)
  }
}
