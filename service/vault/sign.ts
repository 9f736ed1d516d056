import { fileUrl, type Call, type Service } from '../service'
import { drawSamplePhoto } from './pictures'

/** URLs by object path, valid for an hour. Sample photos are drawn at this point. */
export function signPaths(service: Service, call: Call, paths: string[]): Record<string, string> {
  function sign(path: string) {
    const drawing = drawSamplePhoto(path)
    if (drawing) service.files.set(path, { bytes: new TextEncoder().encode(drawing), type: 'image/svg+xml' })
    return `${fileUrl(call, path)}&expires=${Date.now() + 3_600_000}`
  }
  return Object.fromEntries(paths.map(path => [path, sign(path)]))
}
