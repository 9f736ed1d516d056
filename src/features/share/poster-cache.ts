/**
 * Returns `draw` with its latest file cached. An incomplete poster, whose cover did not load, is not cached, so that
 * the next try may do better.
 */
export function cachePoster<Poster>(draw: (poster: Poster) => Promise<{ file: File; isComplete: boolean }>) {
  let latest: { key: string; file: File } | undefined
  return async (poster: Poster): Promise<File> => {
    const key = JSON.stringify(poster)
    if (latest?.key === key) return latest.file
    const { file, isComplete } = await draw(poster)
    if (isComplete) latest = { key, file }
    return file
  }
}
