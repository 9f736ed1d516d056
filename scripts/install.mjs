import { execFileSync, spawn } from 'node:child_process'
import { existsSync, readFileSync, statSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { findBrowser } from './browser.mjs'

const root = fileURLToPath(new URL('..', import.meta.url))
const npm = process.platform === 'win32' ? 'npm.cmd' : 'npm'

/** Installs the packages of the lock file where they are missing or older than it. */
export function installPackages() {
  const installed = root + 'node_modules/.package-lock.json'
  if (existsSync(installed) && statSync(installed).mtimeMs >= statSync(root + 'package-lock.json').mtimeMs)
    return
  console.log('Installing packages …')
  execFileSync(npm, ['ci', '--no-audit', '--no-fund'], { cwd: root, stdio: 'inherit' })
}

/** Installs a browser for the browser tests where none is found and the system's packages have one. */
export function installBrowser() {
  if (findBrowser()) return
  const packages =
    existsSync('/etc/os-release') && readFileSync('/etc/os-release', 'utf8').includes('ubuntu')
      ? ['chromium-browser']
      : ['chromium-headless-shell']
  const apt = args => {
    const command = ['apt-get', ...args]
    if (process.getuid?.() !== 0) command.unshift('sudo')
    execFileSync(command[0], command.slice(1), {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    })
  }
  console.log('Installing Chromium for the browser tests …')
  try {
    apt(['update'])
    apt(['install', '-y', '--no-install-recommends', ...packages, 'fonts-noto-cjk'])
  } catch {}
  if (findBrowser()) return
  console.error('No browser found. Install Chrome, Edge or Chromium, or name one in BROWSER_PATH.')
  process.exit(1)
}

/** Runs a package's command; resolves with its exit code and, unless it is shown live, what it printed. */
export function run(command, args, { live = true, env } = {}) {
  return new Promise(resolve => {
    const child = spawn(process.execPath, [root + 'node_modules/' + command, ...args], {
      cwd: root,
      env: { ...process.env, ...env },
      stdio: live ? 'inherit' : 'pipe',
    })
    let output = ''
    child.stdout?.on('data', text => (output += text))
    child.stderr?.on('data', text => (output += text))
    child.on('exit', code => resolve({ code: code ?? 1, output }))
    if (live) for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, () => child.kill(signal))
  })
}
