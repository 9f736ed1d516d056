/*
 * Installs the packages, builds the app and, unless that fails, runs the service.
 */
import { installPackages, run } from './install.mjs'

installPackages()
const built = await run('vite/bin/vite.js', ['build', '--logLevel', 'warn'])
if (built.code) process.exit(built.code)
process.exit((await run('tsx/dist/cli.mjs', ['service/main.ts'])).code)
