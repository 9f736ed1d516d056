// @vitest-environment happy-dom
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { api } from '@/api'
import type { AvatarComponentRecord, AvatarDraftBody } from '@/api/modules/avatar'
import { readStorage } from '@/platform/storage'
import { currentToast, hideToast } from '@/shell/toast'
import { t } from '@/texts'
import type { AvatarCommands } from '../view/commands'
import { createEditor } from './editor'

vi.mock('@/utils/app/unsaved-work', () => ({
  useUnsavedWork: () => ({ markSaved() {}, isDirty: () => false }),
}))

const part = (id: string, path: string, file: string, more: AvatarComponentRecord = {}) => {
  const [category, subCategory, childSubCategory] = path.split('/')
  return { id, name: id, category, subCategory, childSubCategory, resourceUrl: file, price: 100, ...more }
}
const codes = (...codes: string[]) => ({ variants: codes.map(code => ({ code })) })

const records = [
  part('body', '素体/素体', 'body.glb', codes('#EEEEEE', '#885544')),
  part('open', '头部/开眼', 'open.glb'),
  part('asleep', '头部/眠眼', 'asleep.glb'),
  part('lashes', '头部/眉眼/睫毛', 'lashes.glb'),
  part('amber', '头部/眉眼/眼珠', 'amber.glb'),
  part('star', '头部/眉眼/眼珠', 'star.glb'),
  part('painted', '头部/眉眼/眼珠', 'painted.png'),
  part('brows', '头部/眉眼/眉毛', 'brows.glb'),
  part('bob', '头部/发型', 'bob.glb', { functionType: 4, ...codes('#111111,#222222') }),
  part('buns', '头部/发型', 'buns.glb', { price: 46.8 }),
  part('free', '头部/发型', 'free.glb', { price: 0 }),
  part('withdrawn', '头部/发型', 'withdrawn.glb', { status: 0 }),
  part('dress', '服装/衣服', '', {
    functionType: 5,
    variants: ['red', 'blue'].map(code => ({ code, fileUrl: `${code}.glb` })),
  }),
  part('cape', '服装/披风', 'cape.glb', { functionType: 3 }),
  part('full', '妆面/全妆', 'full.png'),
  part('blush', '妆面/腮红', 'blush.png', { functionType: 2, maskUrl: 'mask.png', ...codes('#FF0000') }),
  part('tipsy', '妆面/腮红', 'tipsy.png', { functionType: 3, maskUrl: 'mask.png', ...codes('#00FF00') }),
  part('瞳', '妆面/美瞳', 'lens.png', { functionType: 3, leftMaskUrl: 'l.png', rightMaskUrl: 'r.png' }),
]
const recordOf = (id: unknown) => records.find(record => record.id === id)!

afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  hideToast()
})

async function openEditor(...worn: (string | AvatarComponentRecord)[]) {
  const resolved = () => vi.fn().mockResolvedValue(undefined)
  const view = {
    initModel: resolved(),
    replacePart: resolved(),
    applyTexture: resolved(),
    removePart: vi.fn(),
    clearTexture: vi.fn(),
    changeViewport: vi.fn(),
    applySkinColor: vi.fn(),
    applyPartColor: vi.fn(),
    captureImage: () => Promise.resolve('data:image/png;base64,'),
  } satisfies AvatarCommands
  const components = worn.map(entry => (typeof entry === 'string' ? recordOf(entry) : entry))
  const fetchParts = vi
    .spyOn(api.createVud, 'getComponentsFisrtEditPage')
    .mockResolvedValue({ data: components })
  vi.spyOn(api.createVud, 'getDrafts').mockResolvedValue({ data: [] })
  vi.spyOn(api.createVud, 'uploadPicture').mockResolvedValue({ data: 'user/doll.png' })
  const save = vi.spyOn(api.createVud, 'saveBjdDrafts').mockResolvedValue({ data: { data: { id: 9 } } })
  const list = vi.spyOn(api.createVud, 'getComponentsList').mockImplementation(query => {
    const levels = ['category', 'subCategory', 'childSubCategory'] as const
    const found = records.filter(record =>
      levels.every(level => !query[level] || query[level] === record[level]),
    )
    const below = levels.find(level => !query[level] && found[0][level])
    const names = below && [...new Set(found.map(record => record[below]))]
    return Promise.resolve({ data: names?.map(name => ({ id: `tab-${name}`, name })) ?? found })
  })
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const isOrdering = vi.fn(() => false)
  const editor = scope.run(() => createEditor(view, { id: '1' }, isOrdering))!
  await editor.opening.load()
  const { catalogue, design, selection } = editor

  /** Opens the part's list and returns its tile's record. */
  async function browse(id: string) {
    const { category, subCategory, childSubCategory } = recordOf(id)
    await catalogue.openCategory(category)
    await catalogue.openTab(subCategory)
    if (childSubCategory) await catalogue.openChildTab(childSubCategory)
    return catalogue.parts.find(part => part.id === id)!
  }
  return {
    ...editor,
    view,
    save,
    list,
    fetchParts,
    isOrdering,
    browse,
    tap: async (id: string) => selection.choose(await browse(id)),
    wornIds: () => design.worn.map(({ id }) => id).join(' '),
    cartIds: () => design.cart.map(({ part }) => part.id).join(' '),
  }
}

function deferred<Value = void>() {
  let resolve!: (value: Value) => void
  let reject!: (error: Error) => void
  const promise = new Promise<Value>((...settlers) => ([resolve, reject] = settlers))
  return { promise, resolve, reject }
}

test.each([
  ['a head displaces the other and all makeup', 'asleep blush 瞳 bob', 'open', 'bob open'],
  ['a full makeup displaces the partial ones', 'open blush 瞳', 'full', 'open full'],
  ['a partial makeup displaces the full one', 'open full', 'blush', 'open blush'],
  ['a partial makeup replaces only that of its tab', 'blush 瞳', 'tipsy', 'tipsy 瞳'],
])('%s, unless the view fails', async (_, before, id, after) => {
  const { view, tap, wornIds, cartIds } = await openEditor(...before.split(' '))
  view[id === 'open' ? 'replacePart' : 'applyTexture'].mockRejectedValueOnce(new Error('Model load failed'))
  view.applyTexture.mockClear()
  await tap(id)
  expect([wornIds(), cartIds(), currentToast.value?.title]).toEqual([before, before, t('common.fail')])
  expect(view.applyTexture).toHaveBeenCalledTimes(id === 'open' ? 1 : 2) // the old makeup is sent again
  await tap(id)
  expect([wornIds(), cartIds()]).toEqual([after, after])
})

test('the other head leaves in the same command, and the makeup lists fit the new one', async () => {
  const { view, tap, browse, list } = await openEditor('body', 'asleep')
  await tap('open')
  expect(view.replacePart.mock.calls).toEqual([
    [{ slotKey: '头部-开眼', url: 'open.glb', color: '', exclusiveSlotKey: '头部-眠眼' }],
  ])
  expect(view.removePart).not.toHaveBeenCalled()
  expect(view.clearTexture).not.toHaveBeenCalled()
  expect(list.mock.lastCall![0]).not.toHaveProperty('fitHeadIds')
  await browse('blush')
  expect(list.mock.lastCall![0]).toMatchObject({ fitHeadIds: ['tab-开眼'], dollId: null, groupId: '1' })
})

test('partial makeups go as layers of one texture, a full one as a picture', async () => {
  const { view, tap, selection } = await openEditor('body', 'open', 'blush')
  await tap('瞳')
  await selection.tint('#0000FF', 'left')
  expect(view.applyTexture.mock.lastCall![0]).toMatchObject({
    url: '',
    skinColor: '', // the head's own lips stay
    makeupLayers: [
      { base: 'blush.png', target: 'face', mask: 'mask.png', color: '#FF0000', maskMode: 'both' },
      { base: 'lens.png', target: 'eyes', leftMask: 'l.png', color: '#0000FF', maskMode: 'left' },
    ],
  })
  await tap('full')
  expect(view.applyTexture.mock.lastCall![0]).toMatchObject({
    url: 'full.png',
    skinColor: '#EEEEEE',
    makeupLayers: [],
    textureTarget: 'all',
  })
  selection.chooseNone()
  expect(view.clearTexture).toHaveBeenLastCalledWith(['头部-开眼', '素体'])
  expect(view.removePart).not.toHaveBeenCalled()
})

test('eyes that are a picture are drawn on the head, also when a model fails at opening', async () => {
  const { view, selection, tap, opening } = await openEditor('open', 'blush')
  await tap('painted')
  const eyes = {
    isMakeup: true,
    makeupLayers: [{ base: 'blush.png' }, { base: 'painted.png', target: 'eyes' }],
  }
  expect(view.applyTexture.mock.lastCall![0]).toMatchObject(eyes)
  selection.chooseNone()
  expect(view.clearTexture).toHaveBeenLastCalledWith(['头部-开眼'])

  view.initModel.mockRejectedValueOnce(new Error('Model resources failed to load: 1'))
  view.applyTexture.mockClear()
  await opening.load()
  expect(currentToast.value?.title).toBe(t('common.fail'))
  expect(view.applyTexture).toHaveBeenCalledOnce()

  const all = {
    url: '',
    makeupLayers: [
      { base: 'full.png', target: 'all' },
      { base: 'painted.png', target: 'eyes' },
    ],
  }
  for (const id of ['painted', 'full', 'painted']) await tap(id)
  expect(view.applyTexture.mock.calls.slice(-4)).toMatchObject([[all], [all], [all], [all]])
})

test.each([
  ['fails', 'reject'],
  ['arrives', 'resolve'],
] as const)('"none" during a load that then %s leaves the tab empty and uncharged', async (_, settle) => {
  const { view, browse, selection, design, busy } = await openEditor('bob')
  const load = deferred<unknown>()
  view.replacePart.mockReturnValueOnce(load.promise)
  const [buns, free] = [await browse('buns'), await browse('free')]
  const choosing = selection.choose(buns)
  await selection.choose(free)
  expect(currentToast.value?.title).toBe(t('avatarBuilder.modelLoadingWait'))
  hideToast()
  selection.chooseNone()
  load[settle](new Error('Model selection superseded'))
  await choosing
  expect(view.removePart).toHaveBeenCalledWith('头部-发型')
  expect([design.worn, design.cart, busy.text, currentToast.value?.title]).toEqual([[], [], '', undefined])
})

test('a tab has one cart line, which keeps its place and tick and leaves with a free part', async () => {
  const { tap, design, selection, catalogue, cartIds, wornIds } = await openEditor('bob', 'body')
  await tap('buns')
  expect(catalogue.parts.map(({ id }) => id)).toEqual(['bob', 'buns', 'free'])
  expect([cartIds(), design.totalPrice]).toEqual(['buns body', 4780])
  design.toggleLine(design.cart[0])
  expect([wornIds(), design.totalPrice, selection.key]).toEqual(['buns body', 100, ''])
  await tap('bob')
  expect([cartIds(), design.totalPrice, selection.key]).toEqual(['bob body', 100, 'bob'])
  await tap('free')
  expect(cartIds()).toBe('body')
  await nextTick()
  expect(readStorage('avatar_unity_model_payload')).toMatchObject({
    components: [
      { id: 'free', slotKey: '头部-发型' },
      { id: 'body', appliedColor: '#EEEEEE' },
    ],
  })
})

test('the host gets the design as an argument, whatever its texts hold and though another receiver throws', async () => {
  const name = `'); alert(1); ("\\\u2028`
  const [bridge, receiver] = [vi.fn().mockThrow(new Error('no engine')), vi.fn<(json: string) => void>()]
  vi.stubGlobal('UnityBridge', { onAvatarPayloadChange: bridge })
  vi.stubGlobal('onAvatarUnityPayloadChange', receiver)
  await openEditor({ ...recordOf('buns'), name })
  const payloads = [{ components: [] }, { components: [{ name, price: 46.8 }] }]
  expect(bridge.mock.calls.flat()).toMatchObject(payloads)
  expect(receiver.mock.calls.map(([json]) => JSON.parse(json) as object)).toMatchObject(payloads)
})

test('a colour list recolours one model, a model list loads another', async () => {
  const { view, tap, selection } = await openEditor()
  const lastPart = () => view.replacePart.mock.lastCall![0] as object
  await tap('bob')
  expect(lastPart()).toMatchObject({ url: 'bob.glb', color: '#111111' })
  await selection.chooseOption(selection.options[1])
  expect(lastPart()).toMatchObject({ url: 'bob.glb', color: '#222222' })
  await selection.chooseOption(selection.options[1])
  expect(selection.optionKey).toBe('')

  await tap('dress')
  view.replacePart.mockRejectedValueOnce(new Error('Model load failed'))
  await selection.chooseOption(selection.options[1])
  expect(selection.optionKey).toBe('red')
  await selection.chooseOption(selection.options[1])
  expect(lastPart()).toMatchObject({ url: 'blue.glb', color: '' })
  view.replacePart.mockClear()
  await tap('dress')
  expect([selection.showsPanel, view.replacePart.mock.calls]).toEqual([false, []])
})

test("an old draft's eyes move to their child tab and are replaced where the view has them", async () => {
  const { view, list, catalogue, selection, tap, cartIds } = await openEditor({
    ...part('old', '头部/眉眼', 'amber.glb'),
  })
  expect(list.mock.calls.flatMap(([query]) => query.childSubCategory ?? [])).toEqual(['睫毛', '眼珠'])
  expect([catalogue.childTab, selection.key, cartIds()]).toEqual(['眼珠', 'amber', 'amber'])
  await tap('star')
  expect(view.replacePart.mock.calls).toMatchObject([[{ slotKey: '头部-眉眼', url: 'star.glb' }]])
})

test('a late list of tabs opens nothing in another category, and a failed list can be retried', async () => {
  const { list, catalogue } = await openEditor()
  const late = deferred<{ data: AvatarComponentRecord[] }>()
  list.mockReturnValueOnce(late.promise)
  const opening = catalogue.openCategory('妆面')
  await catalogue.openCategory('服装')
  late.resolve({ data: [{ name: '全妆' }] })
  await opening
  expect([catalogue.category, catalogue.tab]).toEqual(['服装', '衣服'])
  list.mockRejectedValueOnce(new Error('Network Error'))
  await catalogue.openTab('披风')
  expect(catalogue.failed).toBe(true)
  await catalogue.retry()
  expect(catalogue.parts).toMatchObject([{ id: 'cape' }])
})

test.each<[string, (editor: Awaited<ReturnType<typeof openEditor>>) => unknown]>([
  ['a part is loading', ({ selection, catalogue }) => selection.choose(catalogue.parts[1])],
  ['the user logs in to save it', ({ draft }) => draft.save()],
  ['it is ordered', ({ isOrdering }) => isOrdering.mockReturnValue(true)],
])('what another device has saved does not replace the design while %s', async (_, act) => {
  const editor = await openEditor('bob')
  await editor.browse('buns')
  const reply = deferred<{ data: AvatarComponentRecord[] }>()
  editor.fetchParts.mockReturnValue(reply.promise)
  editor.view.replacePart.mockReturnValue(deferred().promise)
  const renewing = editor.renewal.load()
  void act(editor)
  reply.resolve({ data: [recordOf('free')] })
  await renewing
  expect([editor.wornIds(), editor.view.initModel.mock.calls.length]).toEqual(['bob', 1])
})

test('a saved design comes back as it was shown', async () => {
  const first = await openEditor('body', 'open')
  const { tap, selection } = first
  first.applying.changeSkin({ variantCode: '#885544', color: '#885544' })
  for (const id of ['bob', 'dress']) {
    await tap(id)
    await selection.chooseOption(selection.options[1])
  }
  for (const id of ['cape', '瞳']) {
    await tap(id)
    await selection.tint('#0000FF', 'right')
  }
  await tap('tipsy')
  await first.draft.store()
  const saved = first.save.mock.lastCall![0] as AvatarDraftBody
  expect(first.view.applySkinColor).toHaveBeenCalledWith({ slotKey: '头部-开眼', color: '#885544' })

  const { view } = await openEditor(
    ...saved.components.map(entry => ({ ...recordOf(entry.componentId), ...entry })),
  )
  expect(view.initModel).toHaveBeenCalledWith([
    { slotKey: '素体', url: 'body.glb', color: '#885544' },
    { slotKey: '头部-开眼', url: 'open.glb', color: '#885544' },
    { slotKey: '头部-发型', url: 'bob.glb', color: '#222222' },
    { slotKey: '服装-衣服', url: 'blue.glb', color: '' },
    { slotKey: '服装-披风', url: 'cape.glb', color: '#0000FF' },
  ])
  expect(view.applyTexture.mock.lastCall).toEqual(first.view.applyTexture.mock.lastCall)
})
