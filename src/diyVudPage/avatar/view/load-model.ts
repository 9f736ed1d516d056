import { FileLoader, LoaderUtils } from 'three'
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js'

const stallMs = 30_000

/** Loads a GLB file. A download that has received nothing for half a minute is aborted, so that a retry starts anew. */
export async function loadModel(url: string) {
  const file = new FileLoader()
  file.setResponseType('arraybuffer')
  let timer: ReturnType<typeof setTimeout> | undefined
  function watch() {
    clearTimeout(timer)
    timer = setTimeout(() => file.abort(), stallMs)
  }
  watch()
  const data = await file.loadAsync(url, watch).finally(() => clearTimeout(timer))
  return new GLTFLoader().parseAsync(data, LoaderUtils.extractUrlBase(url))
}
