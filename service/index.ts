import { voiceCallsOf } from './chat/call'
import { chatOf } from './chat/chat'
import { routes } from './routes'
import { Service, type ServiceOptions } from './service'

/** The local service with all its routes. Every test starts its own: `await new LocalService().listen()`. */
export class LocalService extends Service {
  /** Scripts the conversation socket. */
  readonly chat = chatOf(this)
  /** Scripts voice calls. */
  readonly calls = voiceCallsOf(this)

  constructor(options?: ServiceOptions) {
    super(options)
    for (const register of routes) register(this)
  }
}
