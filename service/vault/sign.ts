import { fileUrl, type Call } from '../service'

/** URLs by object path, valid for an hour. */
export const signPaths = (call: Call, paths: string[]): Record<string, string> =>
  Object.fromEntries(paths.map(path => [path, `${fileUrl(call, path)}&expires=${Date.now() + 3_600_000}`]))
