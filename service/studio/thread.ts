import { once } from 'node:events'
import { MessageChannel, Worker } from 'node:worker_threads'
import type { makeFile } from './files'

type StudioFile = Awaited<ReturnType<typeof makeFile>>

const made = new Map<string, Promise<StudioFile>>()
let worker: Worker | undefined

async function makeInThread(objectPath: string): Promise<StudioFile> {
  worker ??= new Worker(new URL('./worker.mjs', import.meta.url), { execArgv: [] })
  worker.unref()
  const { port1, port2 } = new MessageChannel()
  worker.postMessage({ objectPath, port: port2 }, [port2])
  const [reply] = (await once(port1, 'message')) as [StudioFile | Error]
  port1.close()
  if (reply instanceof Error) throw reply
  return reply
}

/** Makes each file once, in another thread: a preview takes up to a second, and other requests must not wait for it. */
export function studioFile(objectPath: string): Promise<StudioFile> {
  if (!made.has(objectPath)) made.set(objectPath, makeInThread(objectPath))
  return made.get(objectPath)!
}
