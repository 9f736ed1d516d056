import { readFile } from 'node:fs/promises'
import { extname, join, normalize } from 'node:path'

const contentTypes: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.mp3': 'audio/mpeg',
  '.json': 'application/json',
  '.woff2': 'font/woff2',
}

/** A response with the file at this URL path; undefined if the folder has none. `..` cannot leave the folder. */
export async function serveFile(folder: string, path: string): Promise<Response | undefined> {
  try {
    const inside = normalize('/' + decodeURIComponent(path))
    const headers = { 'Content-Type': contentTypes[extname(inside)] ?? 'application/octet-stream' }
    return new Response(await readFile(join(folder, inside)), { headers })
  } catch {
    return undefined
  }
}

/** The part of a response that a `Range` header asks for. Without it, a player cannot jump within a sound. */
export async function partOf(response: Response, range: string): Promise<Response> {
  const [, start, end] = /^bytes=(\d+)-(\d*)$/.exec(range) ?? []
  if (!start || response.status !== 200) return response
  const bytes = await response.arrayBuffer()
  const part = bytes.slice(Number(start), end ? Number(end) + 1 : undefined)
  const headers = new Headers(response.headers)
  headers.set('Content-Range', `bytes ${start}-${Number(start) + part.byteLength - 1}/${bytes.byteLength}`)
  return new Response(part, { status: 206, headers })
}
