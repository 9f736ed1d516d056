import { computed, proxyRefs, shallowRef } from 'vue'
import { api } from '@/api'
import { useLoader } from '@/utils/async/loader'
import { eyePresetSelectionKey, gifItem, presetItem, toIris, type EyeLibraryItem, type Iris } from './items'
import { hasIris, type EyeEditState } from '../editor/placement'

export type Library = ReturnType<typeof createLibrary>

/** The static presets and the GIFs. A list that fails to load keeps what it had. */
export function createLibrary() {
  const presets = shallowRef<EyeLibraryItem[]>([])
  const gifs = shallowRef<EyeLibraryItem[]>([])
  const listOf = (item: EyeLibraryItem) => (item.isGif ? gifs : presets)

  const presetLoader = useLoader(async () => (await api.agent.getEyePresets()).data, {
    onData(list) {
      if (Array.isArray(list)) presets.value = list.map(presetItem)
    },
  })
  const gifLoader = useLoader(async () => (await api.agent.getEyeAnimOptions()).data?.assets, {
    onData: list => (gifs.value = Array.isArray(list) ? list.map(gifItem) : []),
  })

  /** An id that the library no longer has stands for its first preset. */
  const findPreset = (id: string): EyeLibraryItem | undefined =>
    presets.value.find(preset => String(preset.id) === id) ?? presets.value[0]

  function irisOf(eye: EyeEditState): Iris | undefined {
    if (!hasIris(eye)) return
    const gif = gifs.value.find(({ id, textureUrl }) => textureUrl && String(id) === eye.animId)
    if (gif) return gif
    if (eye.preset) return findPreset(eye.preset) ?? toIris()
    return toIris({ textureUrl: eye.image?.url })
  }

  async function rename(item: EyeLibraryItem, name: string) {
    await (item.isGif ? api.agent.renameMyEyeAnim : api.agent.renameMyEyePreset)(item.id, name)
    const list = listOf(item)
    list.value = list.value.map(other => (other.key === item.key ? { ...other, name } : other))
  }

  const load = () => Promise.all([presetLoader.load(), gifLoader.load()])

  /** Rejects, and changes nothing here, unless the service has deleted all of them. */
  async function remove(items: EyeLibraryItem[]) {
    const ids = (isGif: boolean) => items.filter(item => item.isGif === isGif).map(item => item.id)
    const { data } = await api.agent.batchDeleteMyEyeAssets(ids(false), ids(true))
    const deleted = new Set([
      ...(data?.deletedPresetIds ?? []).map(id => eyePresetSelectionKey('static', id)),
      ...(data?.deletedAnimAssetIds ?? []).map(id => eyePresetSelectionKey('gif', id)),
    ])
    if (!items.every(({ key }) => deleted.has(key))) throw new Error('Not every item was deleted')
    for (const list of [presets, gifs]) list.value = list.value.filter(({ key }) => !deleted.has(key))
    void load()
  }

  return proxyRefs({
    items: computed(() => [...gifs.value, ...presets.value]),
    loading: computed(() => presetLoader.loading || gifLoader.loading),
    failed: computed(() => presetLoader.failed || gifLoader.failed),
    load,
    retry: () => Promise.all([presetLoader.retry(), gifLoader.retry()]),
    loadPresets: presetLoader.load,
    loadGifs: gifLoader.load,
    findPreset,
    irisOf,
    rename,
    remove,
  })
}
