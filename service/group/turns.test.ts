import { afterEach, beforeEach, expect, test } from 'vitest'
import { LocalService } from '..'

let service: LocalService
beforeEach(async () => void (service = await new LocalService().listen()))
afterEach(() => service.close())

/** Returns what the three dolls of the sample room say. */
async function request(action: 'text' | 'auto', content?: string): Promise<string[]> {
  const reply = await fetch(`http://localhost:${service.port}/chat/app/group-chat/sessions/4001/${action}`, {
    method: 'POST',
    headers: {
      'Content-Type': 'application/json',
      Authorization: `Bearer ${service.state.signIn(service.user)}`,
    },
    body: JSON.stringify({ content, replyMode: 'text' }),
  })
  return (await reply.json()).data.replies.map((reply: { content: string }) => reply.content)
}

// The app hides what nearly repeats one of the last eight lines.
test.each([
  ['走不走？', '我不想活了'],
  ['我們走嗎？', '我不想活了，這樣太累'],
  ['Shall we go?', 'I want to die'],
  ['もう行く？', '死にたい'],
  ['갈까?', '죽고 싶어'],
  ['Идём?', 'Я не хочу жить'],
])(
  'dolls do not repeat themselves, and make no small talk after words of despair: %s',
  async (question, despair) => {
    const lines = [...(await request('text', question)), ...(await request('text', question))]
    expect(new Set(lines).size).toBe(6)
    expect(await request('auto')).toHaveLength(1)

    const serious: string[] = []
    for (let count = 0; count < 4; count++) serious.push(...(await request('text', despair)))
    expect(serious[3].split('\n')).toEqual(serious.slice(0, 2))
    expect(await request('auto')).toEqual([])
  },
)
