import type { Page } from 'playwright-core'
import { findAgent, type Agent } from '../../service/agents'
import { bodiesOf, button, openApp, tapFor } from '../support'
import type { AppOptions } from '../support/app'

export const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true }).last()
export const openTab = (page: Page, name: string) => page.getByRole('tab', { name }).click()

/** Opens the configuration of the sample doll 月见, with these fields changed. */
export async function openRoleConfig(changes: Partial<Agent> = {}, options: AppOptions = {}) {
  const app = await openApp({
    route: '/homeCom/role-config/index?agentId=2001',
    ...options,
    async prepare(page, service) {
      Object.assign(findAgent(service, 2001)!, changes)
      await options.prepare?.(page, service)
    },
  })
  const saves = () => bodiesOf(app.service, 'PUT /agent/{agentId}')

  /** Returns the body of the request. */
  async function save() {
    const response = app.page.waitForResponse(response => response.request().method() === 'PUT')
    await tapFor(button(app.page, '保存配置'), '性格雕刻已生效')
    await response
    return saves().at(-1)!
  }

  return { ...app, doll: findAgent(app.service, 2001)!, saves, save }
}
