import { installPackages, run } from './install.mjs'

installPackages()
// The page reloads by itself; the service starts again when one of its files changes.
await Promise.race([run('tsx/dist/cli.mjs', ['watch', 'service/main.ts']), run('vite/bin/vite.js', [])])
process.exit()
