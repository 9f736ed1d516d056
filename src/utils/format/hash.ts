/** 32-bit FNV-1a over UTF-16 code units, unsigned. For layouts that must look the same on every visit. */
export function hashText(text: string): number {
  let hash = 2166136261
  for (let index = 0; index < text.length; index++) hash = Math.imul(hash ^ text.charCodeAt(index), 16777619)
  return hash >>> 0
}
