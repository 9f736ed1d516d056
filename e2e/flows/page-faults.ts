import { readdirSync } from 'node:fs'

const namespaces = readdirSync(new URL('../../src/texts/catalogue', import.meta.url)).map(file =>
  file.replace('.json', ''),
)
export const textKeyPattern = `\\b(${namespaces.join('|')})\\.[a-z]\\w+`

/** Runs in the page, with the app in Chinese: what no settled page may show. */
export function faultsOfTopPage(textKeyPattern: string): string[] {
  const view = [...document.querySelectorAll<HTMLElement>('.page-view')].at(-1)!
  const text = view.innerText.trim()
  const isExit = (button: Element) =>
    /^(返回|取消|回聊天|前往“我的”查看)$/.test(
      button.getAttribute('aria-label') ?? button.textContent!.trim(),
    )
  const hasExit = view.querySelector('nav') || [...view.querySelectorAll('button')].some(isExit)
  // Pictures further down load only when they come near, which depends on the browser's view of the network.
  const isInWindow = (element: Element) => element.getBoundingClientRect().top < innerHeight
  return [
    !text && 'blank',
    [...view.querySelectorAll('.ui-skeleton')].some(isInWindow) && 'still loading',
    text.match(textKeyPattern)?.[0],
    text.match(/undefined|NaN|\[object |\{\w+\}/)?.[0],
    !hasExit && 'no way back',
  ].filter(fault => typeof fault === 'string')
}
