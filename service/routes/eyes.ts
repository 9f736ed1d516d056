import type { Id } from '../../src/api/call'
import type { EyeAnimAsset, EyePreset } from '../../src/api/modules/agent'
import { lineFor, type Stored } from '../language'
import { byId } from '../records'
import { drawIris, type IrisLook } from '../role/iris'
import type { Service } from '../service'
import { userSlice } from '../state'

const textures = {
  amber: ['#ffe29a', '#d98a26', '#4a220c', 'cat'],
  lake: ['#d3f6f4', '#3f9fc9', '#10294d', 'round'],
  jade: ['#f1f0b4', '#4fa77d', '#12372f', 'round'],
  hazel: ['#ecc588', '#8d5b34', '#2b1810', 'round'],
  sakura: ['#fff0ee', '#ee9ab4', '#7a2a52', 'blossom'],
  night: ['#a9c8ff', '#5a4fc4', '#14113d', 'starry'],
  garnet: ['#ffb999', '#c22f4b', '#3a0a1c', 'round'],
} satisfies Record<string, IrisLook>

const texturePath = (name: string) => `eyes/${name}.svg`
const textured = (name: keyof typeof textures) => ({ textureUrl: texturePath(name) })

type Preset = Stored<EyePreset, 'name'>
type Gif = Stored<EyeAnimAsset, 'name'>

const samplePresets = (): Preset[] => [
  {
    id: 1,
    name: { zh: '琥珀猫瞳', en: 'Amber cat' },
    category: 'glass',
    ...textured('amber'),
    scleraDefaultColor: '#FBF5EA',
  },
  { id: 2, name: { zh: '湖心', en: 'Lake' }, category: 'glass', ...textured('lake') },
  {
    id: 3,
    name: { zh: '落樱', en: 'Blossom' },
    category: 'dream',
    ...textured('sakura'),
    scleraDefaultColor: '#FDEEF0',
  },
  {
    id: 4,
    name: { zh: '星夜', en: 'Starry night' },
    category: 'dream',
    ...textured('night'),
    isPlusOnly: true,
  },
  { id: 5, name: { zh: '青玉', en: 'Jade' }, category: 'glass', ...textured('jade') },
  { id: 6, name: { zh: '榛果', en: 'Hazel' }, category: 'natural', ...textured('hazel') },
  { id: 7, name: { zh: '石榴石', en: 'Garnet' }, category: 'glass', ...textured('garnet'), isPlusOnly: true },
  { id: 8, name: { zh: '雾蓝', en: 'Misty blue' }, category: 'natural' },
  {
    id: 9,
    name: { zh: '蜜茶', en: 'Honey tea' },
    category: 'natural',
    c1: '#F6DFB0',
    c2: '#BD8A4A',
    c3: '#573418',
    pupilScale: 0.5,
  },
  {
    id: 10,
    name: { zh: '紫藤', en: 'Wisteria' },
    category: 'dream',
    c1: '#F3E4FB',
    c2: '#A98AD6',
    c3: '#4E3585',
    pupilColor: '#35215E',
  },
]

/** Presets and GIFs are numbered separately, so the same id occurs in both. */
export const eyeLibraryOf = userSlice(() => ({
  presets: samplePresets(),
  gifs: [{ id: 1, name: { zh: '流转星河', en: 'Turning galaxy' }, sourceUrl: 'eyes/galaxy.gif' }] as Gif[],
  lastId: 100,
}))

const isOwn = ({ isMine, userId }: Partial<Preset & Gif>) => Boolean(isMine || userId)

const findOwn = <Item extends Preset | Gif>(items: Item[], id: Id): Item =>
  byId(items.filter(isOwn), id, { zh: '这个眼柄已经不在了', en: 'This eye is no longer there' })

export function eyes(service: Service) {
  for (const [name, look] of Object.entries(textures))
    service.files.set(texturePath(name), {
      bytes: new TextEncoder().encode(drawIris(look)),
      type: 'image/svg+xml',
    })

  service.on('GET /agent/eye-presets', call => eyeLibraryOf(call).presets)
  service.on('GET /agent/eye-anim/options', call => ({ assets: eyeLibraryOf(call).gifs }))

  service.on('POST /agent/eye-presets/mine/file', ({ body }) => service.keepUpload(body.file, 'eyes'))
  service.on('POST /agent/eye-presets/mine', call => {
    const library = eyeLibraryOf(call)
    const { textureUrl, name = lineFor(call, { zh: '我的眼柄', en: 'My eye' }) } = call.body
    const preset = { id: ++library.lastId, name, textureUrl, isMine: true }
    library.presets.push(preset)
    return preset
  })
  service.on('POST /agent/eye-anim/mine/upload', async call => {
    const library = eyeLibraryOf(call)
    const { file, name = lineFor(call, { zh: '我的动图', en: 'My animated eye' }) } = call.body
    const sourceUrl = await service.keepUpload(file, 'eyes')
    const asset = { id: ++library.lastId, name, sourceUrl, userId: call.user.id }
    library.gifs.push(asset)
    return asset
  })

  service.on('PUT /agent/eye-presets/mine/{presetId}/name', call => {
    findOwn(eyeLibraryOf(call).presets, call.params.presetId).name = call.body.name
  })
  service.on('PUT /agent/eye-anim/mine/{assetId}/name', call => {
    findOwn(eyeLibraryOf(call).gifs, call.params.assetId).name = call.body.name
  })

  service.on('POST /agent/eye-assets/mine/batch-delete', call => {
    const library = eyeLibraryOf(call)
    const { presetIds, animAssetIds } = call.body
    const presets = presetIds.map(id => findOwn(library.presets, id))
    const gifs = animAssetIds.map(id => findOwn(library.gifs, id))
    library.presets = library.presets.filter(preset => !presets.includes(preset))
    library.gifs = library.gifs.filter(gif => !gifs.includes(gif))
    return { deletedPresetIds: presetIds, deletedAnimAssetIds: animAssetIds }
  })
}
