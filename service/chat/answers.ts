import type { Agent } from '../agents'

/** What a doll says to a text, sentence by sentence. */
export function answer(agent: Agent, text: string): string[] {
  return [`「${text.slice(0, 12)}」……这句话我记下了。`, agent.greeting]
}
