import { showPrompt, text } from './dialog'
import type { Facility, PagePhone, PhoneModel } from './phone'

const facilities = import.meta.glob<Facility>('./facilities/*.ts', { eager: true, import: 'default' })

const prompt: PagePhone['prompt'] = async request => {
  const body = JSON.stringify({ name: request.name, details: request.details })
  const { answer } = await (await fetch('/phone/prompts', { method: 'POST', body })).json()
  return answer ?? showPrompt(request)
}

export function install(model: PhoneModel) {
  const parts = Object.values(facilities).map(facility => facility({ model, prompt, text }))
  const plugins = Object.assign({}, ...parts.map(part => part.plugins))
  window.quenvaleHost = Object.assign({}, ...parts, { plugins })
}
