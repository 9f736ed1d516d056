// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { useTestChat } from './test-chat'

const stage = useTestChat()
const { replies, settle } = stage

test('a slow configuration does not undo a style that was saved meanwhile', async () => {
  let answer = (_: object) => {}
  // The response stays open until the test calls `answer`, which leaves room for an edit during
  // the request.
  replies['1/chat-config'] = [new Promise(resolve => (answer = resolve))]
  const { bubbleEditor, dollConfig } = stage.chat
  void dollConfig.fetchChatConfig()
  bubbleEditor.applyBubbleStyleValue({ palette: 3 })
  answer({ code: 0, data: { agentName: 'Luna', chatBubbleStyle: '{"palette":1}' } })
  await settle()
  // The name had no newer value and is filled in, while palette 3 outlives the older palette 1.
  expect([dollConfig.name, bubbleEditor.style?.palette]).toEqual(['Luna', 3])
})
