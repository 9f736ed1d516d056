// Plain JavaScript, because a worker thread does not inherit the TypeScript loader.
import { parentPort } from 'node:worker_threads'
import { register } from 'tsx/esm/api'

register()
const { makeFile } = await import('./files.ts')

parentPort.on('message', async ({ objectPath, port }) =>
  port.postMessage(await makeFile(objectPath).catch(error => error)),
)
