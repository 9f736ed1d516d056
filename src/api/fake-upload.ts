/** For tests: a response that is lost on its way, where a stub of `fetch` awaits it. */
export const lost = { then: (_: unknown, reject: (error: Error) => void) => reject(new TypeError()) }

/** For tests: an `XMLHttpRequest` that hands its form to `fetch`, so that one stub answers calls and uploads. */
export class FakeUpload {
  static last: FakeUpload
  upload = { onprogress(_: { loaded: number; total: number }) {} }
  status = 0
  responseText = ''
  onload = () => {}
  onerror = () => {}
  onabort = () => {}
  private url = ''
  private headers: Record<string, string> = {}

  open(_method: string, url: string) {
    this.url = url
  }
  setRequestHeader(name: string, value: string) {
    this.headers[name] = value
  }
  send(body: FormData) {
    FakeUpload.last = this
    fetch(this.url, { method: 'POST', headers: this.headers, body }).then(async response => {
      this.status = response.status
      this.responseText = await response.text()
      this.onload()
    }, this.onerror)
  }
  abort() {
    this.onabort()
  }
}
