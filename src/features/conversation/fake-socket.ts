/** A WebSocket for tests, which play the service. */
export class FakeSocket {
  static OPEN = 1
  static all: FakeSocket[] = []
  static get last() {
    return FakeSocket.all.at(-1)!
  }
  readyState = 0
  readonly sent: Record<string, unknown>[] = []
  readonly closedWith: unknown[] = []
  onopen!: (event: object) => void
  onmessage!: (event: { data: unknown }) => void
  onerror!: (event: object) => void
  onclose!: (event: object) => void
  constructor(readonly url: string) {
    FakeSocket.all.push(this)
  }
  send(data: unknown) {
    this.sent.push(typeof data === 'string' ? JSON.parse(data) : data)
  }
  close(...reason: unknown[]) {
    this.closedWith.push(...reason)
  }

  open() {
    this.readyState = 1
    this.onopen({})
  }
  say(message: unknown) {
    this.onmessage({ data: typeof message === 'object' ? JSON.stringify(message) : message })
  }
  greet() {
    this.open()
    this.say({ type: 'hello', session_id: 's1' })
  }
  break(event: object = { code: 1006, reason: '' }) {
    this.readyState = 3
    this.onclose(event)
  }
}
