import { fileURLToPath } from 'node:url'
import { zipSync } from 'fflate'
import { Hono } from 'hono'
import { bundleScript } from '../server/bundle'
import { serveFile } from '../server/files'
import type { Call } from '../service'
import { packagesOf } from './packages'
import { sampleFiles } from './sample'

const publicFolder = fileURLToPath(new URL('../../public', import.meta.url))
const runtimeGlobals = { core: 'live2dCore', renderer: 'live2dLibrary', display: 'live2dDisplay' }

/** Serves the packages' files, the sample package, and the runtime in `page/` unless the operator's is in place. */
export function live2dFiles(scope: Pick<Call, 'state'>) {
  const app = new Hono()
  for (const [file, name] of Object.entries(runtimeGlobals))
    app.get(
      `/static/live2d/${file}.js`,
      async context =>
        (await serveFile(publicFolder, context.req.path)) ??
        context.body(await bundleScript(new URL(`./page/${file}.ts`, import.meta.url), name), 200, {
          'Content-Type': 'text/javascript; charset=utf-8',
        }),
    )
  app.get('/static/live2d/sample.zip', context =>
    context.body(new Uint8Array(zipSync(sampleFiles())), 200, { 'Content-Type': 'application/zip' }),
  )
  app.get('/chat/live2d/:assetId/:path{.+}', context => {
    const { assetId, path } = context.req.param()
    const bytes = packagesOf(scope).get(assetId)?.files[path]
    return bytes ? context.body(new Uint8Array(bytes)) : context.text('not found', 404)
  })
  return app
}
