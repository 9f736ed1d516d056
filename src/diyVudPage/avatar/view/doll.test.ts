import { BoxGeometry, Group, Mesh, MeshStandardMaterial, Texture } from 'three'
import { describe, expect, test, vi } from 'vitest'
import type { ApplyTexturePayload } from './commands'
import { type Compose, createDoll, type Doll } from './doll'

const head = '头部-开眼'
const settle = () => new Promise(resolve => setImmediate(resolve))

/** Every model has a face and an eye. A URL that begins with "slow" waits for `finish`; one with "bad" fails. */
function setUp() {
  const downloads: string[] = []
  const freed: string[] = []
  const waiting = new Map<string, () => void>()
  async function loadAsync(url: string) {
    downloads.push(url)
    if (url.startsWith('slow')) await new Promise<void>(resolve => waiting.set(url, resolve))
    if (url.startsWith('bad')) throw new Error('404')
    const side = url === 'huge' ? 4096 : 4
    const geometry = new BoxGeometry()
    const map = new Texture({ width: side, height: side })
    geometry.addEventListener('dispose', () => freed.push(url))
    const meshes = ['face', 'Eye_Stalk'].map(
      name => new Mesh(geometry, new MeshStandardMaterial({ name, map })),
    )
    return { scene: new Group().add(...meshes) }
  }
  const compose = vi.fn<Compose>(async (layers, fill) =>
    Object.assign(new Texture(), { name: [fill, ...layers.map(({ base }) => base)].join(' ') }),
  )
  const doll = createDoll({ loadAsync }, compose)
  return {
    doll,
    compose,
    downloads,
    freed,
    wear: (slotKey: string, url: string, more = {}) => doll.replacePart({ slotKey, url, ...more }),
    worn: () => doll.model.children.map(({ name, userData }) => `${name} ${userData.avatarSourceUrl}`),
    materials: (slotKey: string) =>
      doll.parts.get(slotKey)!.children.map(mesh => (mesh as Mesh).material as MeshStandardMaterial),
    async finish(url: string) {
      waiting.get(url)!()
      await settle()
    },
  }
}

describe('slots', () => {
  test.each([
    ['slow-1', 'slow-2'],
    ['slow-2', 'slow-1'],
  ])('the later part wins when %s arrives first', async (first, second) => {
    const { wear, worn, finish } = setUp()
    const results = Promise.allSettled([wear('a', 'slow-1'), wear('a', 'slow-2')])
    await finish(first)
    await finish(second)
    expect(await results).toMatchObject([
      { reason: { message: 'Model selection superseded' } },
      { status: 'fulfilled' },
    ])
    expect(worn()).toEqual(['a slow-2'])
  })

  test.each<[string, (doll: Doll) => void]>([
    ['a removal', doll => doll.removePart('a')],
    ['a removal of its exclusive slot', doll => doll.removePart('b')],
    ['a new doll', doll => void doll.init([], vi.fn())],
    ['cancelling', doll => doll.cancelPending()],
  ])('%s discards a part that is loading', async (_, interrupt) => {
    const { doll, wear, worn, finish, freed } = setUp()
    const refused = expect(wear('a', 'slow', { exclusiveSlotKey: 'b' })).rejects.toThrow('superseded')
    interrupt(doll)
    await finish('slow')
    await refused
    expect(worn()).toEqual([])
    doll.dispose()
    expect(freed).toEqual(['slow'])
  })

  test('the other head stays until its replacement has arrived', async () => {
    const { wear, worn } = setUp()
    await wear(head, 'open')
    await expect(wear('头部-眠眼', 'bad', { exclusiveSlotKey: head })).rejects.toThrow('404')
    expect(worn()).toEqual([`${head} open`])
    await wear('头部-眠眼', 'asleep', { exclusiveSlotKey: head })
    expect(worn()).toEqual(['头部-眠眼 asleep'])
  })

  test('a new doll shows the parts that loaded and counts the others; a newer doll supersedes it', async () => {
    const { doll, worn, finish } = setUp()
    const frame = vi.fn()
    const parts = ['body', 'bad', ''].map(url => ({ slotKey: `slot-${url}`, url }))
    await expect(doll.init(parts, frame)).rejects.toThrow('Model resources failed to load: 2')
    expect(worn()).toEqual(['slot-body body'])

    const refused = expect(doll.init([{ slotKey: 'a', url: 'slow' }], frame)).rejects.toThrow(
      'Model load superseded',
    )
    await doll.init([], frame)
    await finish('slow')
    await refused
    expect(frame).toHaveBeenCalledOnce()
  })
})

describe('cache', () => {
  test('runs three downloads at a time, and starts none after the end', async () => {
    const { doll, wear, downloads, finish, freed } = setUp()
    const results = Promise.allSettled([1, 2, 3, 4, 5].map(n => wear(`slot-${n}`, `slow-${n}`)))
    expect(downloads).toHaveLength(3)
    await finish('slow-2')
    doll.dispose()
    for (const url of ['slow-1', 'slow-3', 'slow-4']) await finish(url)
    expect(downloads).toHaveLength(4)
    expect(freed.sort()).toEqual(downloads)
    expect((await results)[4]).toMatchObject({ reason: { message: 'Model cache closed' } })
  })

  test.each([
    { tried: 'a b a b', downloaded: 'a b', dropped: '' },
    { tried: 'a b c d e f g a h', downloaded: 'a b c d e f g h', dropped: 'b' },
    { tried: 'a huge b', downloaded: 'a huge b', dropped: 'a huge' },
    { tried: 'bad bad', downloaded: 'bad bad', dropped: '' },
  ])('after $tried it has dropped "$dropped"', async ({ tried, downloaded, dropped }) => {
    const { wear, downloads, freed } = setUp()
    for (const url of tried.split(' ')) await wear('slot', url).catch(() => {})
    expect([downloads.join(' '), freed.join(' ')]).toEqual([downloaded, dropped])
  })
})

describe('colours and textures', () => {
  const makeup: ApplyTexturePayload = {
    targetSlotKeys: ['妆面-腮红'],
    url: '',
    makeupLayers: [
      { base: 'blush', target: 'face' },
      { base: 'lens', target: 'eyes' },
      { base: 'glitter', target: 'all' },
    ],
    skinColor: '#AB9394',
    isMakeup: true,
    textureTarget: 'face',
  }

  test.each([
    { slotKey: head, expected: ['ff0000 flat 0.58', 'ffffff textured 0.18'] },
    { slotKey: '头部-前发', expected: ['ff0000 flat 0.42', 'ff0000 flat 0.42'] },
    { slotKey: '服装-衣服', expected: ['ff0000 flat 1', 'ff0000 flat 1'] },
  ])('a colour in $slotKey, which leaves other instances alone', async ({ slotKey, expected }) => {
    const { wear, materials } = setUp()
    const looks = (slot: string) =>
      materials(slot).map(
        ({ color, map, roughness }) => `${color.getHexString()} ${map ? 'textured' : 'flat'} ${roughness}`,
      )
    await wear(slotKey, 'model', { color: '#FF0000' })
    await wear('other', 'model')
    expect(looks(slotKey)).toEqual(expected)
    expect(looks('other')).toEqual(['ffffff textured 1', 'ffffff textured 1'])
  })

  test('makeup gives face and eyes a texture each, which is freed when it is cleared', async () => {
    const { doll, wear, materials } = setUp()
    await wear(head, 'open', { color: '#AB9394' })
    const [face, eye] = materials(head)
    const ownEyes = eye.map
    await doll.applyTexture(makeup)
    const dispose = vi.spyOn(face.map!, 'dispose')
    doll.releaseUnusedTextures()
    expect([face.map!.name, eye.map!.name]).toEqual(['#AB9394 blush glitter', '#ffffff lens glitter'])
    expect(face.color.getHexString()).toBe('ffffff')
    expect(dispose).not.toHaveBeenCalled()

    doll.clearTexture([head])
    doll.releaseUnusedTextures()
    expect([face.map, face.color.getHexString()]).toEqual([null, 'ab9394'])
    expect(eye.map).toBe(ownEyes)
    expect(dispose).toHaveBeenCalledOnce()
  })

  test('without a skin colour, makeup lies on the look of the model, which returns when it is cleared', async () => {
    const { doll, wear, materials, compose } = setUp()
    await wear(head, 'open')
    const [face] = materials(head)
    const own = face.map!
    face.color.set('#FFEEDD')
    for (let time = 0; time < 2; time++) await doll.applyTexture({ ...makeup, skinColor: '' })
    expect(compose.mock.calls.map(([, fill]) => fill)).toEqual([own.image, '#ffffff', own.image, '#ffffff'])
    doll.clearTexture([head])
    expect(face.map).toBe(own)
    expect(face.color.getHexString()).toBe('ffeedd')
  })

  test('a painted head gets the look of its model back', async () => {
    const { doll, wear, materials } = setUp()
    await wear(head, 'open')
    const [face] = materials(head)
    const own = face.map
    for (const color of ['#8E5C46', '#C48A6C']) doll.applySkinColor({ slotKey: head, color })
    expect([face.map, face.color.getHexString()]).toEqual([null, 'c48a6c'])
    await doll.applyTexture(makeup)
    doll.applySkinColor({ slotKey: head, color: '' })
    expect([face.map, face.color.getHexString()]).toEqual([own, 'ffffff'])
  })

  test.each<[string, boolean, (doll: Doll) => unknown]>([
    ['a part colour', true, doll => doll.applyPartColor({ slotKey: head, color: '#000000' })],
    ['a skin colour', false, doll => doll.applySkinColor({ slotKey: head, color: '#000000' })],
    ['another part', false, doll => doll.replacePart({ slotKey: 'a', url: 'a' })],
    ['a texture for an empty slot', false, doll => doll.applyTexture({ ...makeup, isMakeup: false })],
    ['cancelling', false, doll => doll.cancelPending()],
  ])('a composition followed by %s is applied: %s', async (_, isApplied, interrupt) => {
    const { doll, wear, materials } = setUp()
    await wear(head, 'open')
    const [{ status }] = await Promise.allSettled([doll.applyTexture(makeup), interrupt(doll)])
    expect(status).toBe(isApplied ? 'fulfilled' : 'rejected')
    expect(Boolean(materials(head)[0].map?.name)).toBe(isApplied)
  })
})
