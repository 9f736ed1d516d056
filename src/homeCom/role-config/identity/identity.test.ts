/*
 * Checks the notebook's history and the removal of the album's avatar directly on the created
 * objects, with no component mounted.
 */
import { expect, test } from 'vitest'
import { createAlbum } from './album'
import { createNotebook } from './notebook'

test('the notebook undoes and redoes typing and clearing, and new typing ends the redo', () => {
  const notebook = createNotebook()
  const after = (action: () => void) => (action(), notebook.text)
  notebook.text = 'a'
  notebook.text = 'ab'
  notebook.clear()
  const { undo, redo } = notebook
  // The undo steps are '', 'a' and 'ab'. The fourth undo finds none left and changes nothing.
  expect([undo, undo, undo, undo, redo].map(after)).toEqual(['ab', 'a', '', '', 'a'])
  notebook.text = 'ax'
  expect(notebook.canRedo).toBe(false)

  // These 51 assignments push 'ax' and '0' to '49'. Only the last 50 steps are kept, so undoing
  // ends at '0'.
  for (let n = 0; n <= 50; n++) notebook.text = String(n)
  while (notebook.canUndo) undo()
  expect(notebook.text).toBe('0')
})

const twelve = [...'abcdefghijkl']

test.each([
  ['a', [], ['a'], { agentLogo: '', agentImages: [] }],
  ['b', ['a', '', null, 'b'], ['a', 'b'], { agentLogo: 'a', agentImages: ['a'] }],
  ['z', twelve, twelve.slice(0, 9), { agentLogo: '', agentImages: twelve.slice(0, 9) }],
])('the avatar %s is removed from the album %j', (agentLogo, agentImages, loaded, remaining) => {
  const album = createAlbum(async () => undefined)
  album.load({ agentLogo, agentImages })
  expect(album.images).toEqual(loaded)
  album.removeAvatar()
  expect(album.fields()).toEqual(remaining)
})
