/** Makes the editor's files from their object paths. The service runs it in a thread of its own: see `thread.ts`. */
import { toGlb } from './formats/glb'
import { toPng, toPsd } from './formats/images'
import { models } from './models'
import { makeups, paintMakeup, paintMask, template, underTint } from './models/makeup'
import { baseModels, findEntry } from './parts'
import { drawDoll, drawPart } from './previews'

const makeupSize = 768
const types: Record<string, string> = {
  glb: 'model/gltf-binary',
  png: 'image/png',
  psd: 'image/vnd.adobe.photoshop',
}
/**
 * The words `both` and the digits have no entry, so `paintMask` then gets undefined as its side.
 */
const sides: Record<string, number> = { left: 1, right: -1 }

async function make(kind: string, name: string, option: string): Promise<Uint8Array | undefined> {
  // `Object.hasOwn` keeps inherited keys such as `constructor` from passing as the name of a
  // makeup.
  const makeup = Object.hasOwn(makeups, name) ? makeups[name] : undefined
  const doll = baseModels.find(({ id }) => id === name)
  switch (kind) {
    case 'models.glb':
      return Object.hasOwn(models, name) ? toGlb(models[name]()) : undefined
    case 'makeup.png':
      return (
        makeup &&
        toPng(paintMakeup(findEntry(name)!.part.functionType === 2 ? underTint(makeup) : makeup), makeupSize)
      )
    case 'masks.png':
      return makeup && toPng(paintMask(makeup, sides[option]), makeupSize)
    case 'templates.psd':
      return toPsd(template, makeupSize)
    case 'previews.png':
      return drawPart(name, Number(option))
    case 'dolls.png':
      return doll && drawDoll(doll.wears)
  }
}

export async function makeFile(objectPath: string) {
  // `studio/masks/x.left.png` gives the folder `masks`, the name `x`, the option `left` and the
  // extension `png`, and so the kind `masks.png`. A name holds no dot or slash; a path of another
  // shape yields undefined.
  const match = /^studio\/(\w+)\/([\w-]+)(?:\.(\d|left|right|both))?\.(\w+)$/.exec(objectPath)
  if (!match) return
  const [, folder, name, option = '0', extension] = match
  const bytes = await make(`${folder}.${extension}`, name, option)
  // The copy turns a Node `Buffer`, which can be a view into a larger pool, into a plain array
  // that owns its memory.
  return bytes && { bytes: new Uint8Array(bytes), type: types[extension] }
}
