import { showPrompt, text } from './dialog'
import type { Facility, PagePhone, PhoneModel } from './phone'

const facilities = import.meta.glob<Facility>('./facilities/*.ts', { eager: true, import: 'default' })

const scripted: PagePhone['scripted'] = async ({ name, details }) => {
  const body = JSON.stringify({ name, details })
  return (await (await fetch('/phone/prompts', { method: 'POST', body })).json()).answer
}

const prompt = (async request => (await scripted(request)) ?? showPrompt(request)) as PagePhone['prompt']

let recording: Promise<unknown> = Promise.resolve()
const record: PagePhone['record'] = event => {
  const send = () => fetch('/phone/events', { method: 'POST', body: JSON.stringify(event) })
  recording = recording.then(send).catch(() => {}) // one at a time, to keep their order
}

export function install(model: PhoneModel) {
  const parts = Object.values(facilities).map(facility => facility({ model, prompt, scripted, record, text }))
  const plugins = Object.assign({}, ...parts.map(part => part.plugins))
  window.quenvaleHost = Object.assign({}, ...parts, { plugins })
}
