/*
 * Checks that the catalogue, the models and the file maker agree. Every model must pass the glTF
 * validator, every listed part must lead to files that can be made, and unknown paths must give
 * nothing. Files are fetched through `studioFile`, so the tests also exercise the worker thread.
 */
import { validateBytes } from 'gltf-validator'
import { expect, test } from 'vitest'
import type { Call } from '../service'
import { findPart, listComponents, startingParts } from './catalogue'
import { models } from './models'
import { baseModels, tabs } from './parts'
import { studioFile } from './thread'

/**
 * Only the request URL is filled in; the cast hides that the rest of the context is absent.
 */
const call = { context: { req: { url: 'http://localhost/' } } } as Call
/**
 * The listed URLs carry the storage path in their `objectPath` query parameter.
 */
const fetchFile = (url: string) => studioFile(new URL(url).searchParams.get('objectPath')!)

test.each(Object.keys(models))('%s is a valid GLB file', async name => {
  const { issues } = await validateBytes((await studioFile(`studio/models/${name}.glb`))!.bytes)
  // The validator numbers errors 0 and warnings 1, so hints and information are allowed.
  expect(issues.messages.filter(({ severity }) => severity < 2)).toEqual([])
})

test.each(tabs)('every part of $subCategory is listed with a file', async ({ parts, ...tab }) => {
  const records = listComponents(call, { ...tab, groupId: '1' })
  // Compares order as well as content, and ties the list to the lookup by id.
  expect(records).toEqual(parts.map(({ id }) => findPart(call, id)))
  for (const { fileUrl } of records.flatMap(({ variants }) => variants!))
    expect(await fetchFile(fileUrl!), fileUrl).toBeDefined()
})

test('the eye tab lists child tabs, and every base model starts with a body', () => {
  const children = listComponents(call, { category: '头部', subCategory: '眉眼', groupId: '1' })
  // The child tabs must come in the order of `tabs`.
  expect(children.map(({ name }) => name)).toEqual(['眼珠', '睫毛', '眉毛'])
  for (const { id } of baseModels) expect(startingParts(call, id)[0].category).toBe('素体')
})

// `constructor` is a name that plain objects inherit, so a bare property lookup would find it. The
// others try a wrong extension, an unknown part, an unknown doll and a path outside the folders.
test.each(['models/constructor.glb', 'models/body.png', 'previews/nothing.0.png', 'dolls/9.png', '../x'])(
  'there is no file %s',
  async path => expect(await studioFile(`studio/${path}`)).toBeUndefined(),
)
