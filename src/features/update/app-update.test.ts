/*
 * Runs the update flow against a mocked service, a localStorage in memory and a stubbed host. The
 * flags of a launch and the dialog live at the top level of the module under test, so tests that
 * touch them get a fresh copy from `launch`, while the pure helpers are imported once. Storage
 * outlives a launch but not a test, which is how skipped versions are followed across restarts. A
 * reply must be set before the check that reads it, and the host before the update starts.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { AppUpdateInfo } from '@/api/modules/user'
import { clientAppVersion } from '@/config'
import { compareVersions, releaseItems, updateVersionOf } from './app-update'

const request = vi.fn()
// Vitest moves this call above the imports. `request` is therefore read only inside the inner
// function, which runs after it has been assigned.
vi.mock('@/api', () => ({ api: { user: { getAppUpdtaInfo: () => request() } } }))

/** The module as a new start of the app has it; what is stored stays. */
async function launch() {
  vi.resetModules()
  // Imported after the same reset, the three modules share their instances; a toast module loaded
  // earlier would not see what the update module shows.
  const [update, storage, toast] = await Promise.all([
    import('./app-update'),
    import('@/platform/storage'),
    import('@/shell/toast'),
  ])
  return { ...update, ...storage, toast: () => toast.currentToast.value?.title }
}
const reply = (data: unknown) => request.mockResolvedValue({ code: 0, data })
const newer: AppUpdateInfo = { hasUpdate: true, latestVersion: 'V2.3.0' }

beforeEach(() => {
  const kept = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => kept.set(key, value),
    removeItem: (key: string) => kept.delete(key),
  })
  // Drops the replies as well as the call counts of the test before.
  request.mockReset()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

// Pieces compare as numbers, so 10 beats 9; a piece that is no number, such as "x" or "", counts
// as 0.
test.each([
  ['2.2', '2.2.0', 0],
  ['2.10.0', '2.9.9', 1],
  ['2.2.7', '2.2.10', -1],
  ['3', '2.9.9', 1],
  ['2.x.1', '2.0.1', 0],
  ['', '0.1', -1],
])('version %j against %j is %i', (a, b, expected) => expect(compareVersions(a, b)).toBe(expected))

test('a version and its notes are read in the forms that the service writes', () => {
  // An empty field falls through to the next one, and the spaces go before the "v" does.
  expect(updateVersionOf({ latestVersion: '', versionName: ' v2.3.0 ', version: '1' })).toBe('2.3.0')
  expect(releaseItems('语音气泡；娃历提醒\r\n- 修复闪退\n • ;')).toEqual(['语音气泡', '娃历提醒', '修复闪退'])
})

// The columns are the service's data, the version skipped earlier, and the fields expected of the
// offer, or null for no offer.
test.each<[string, unknown, string | undefined, object | null]>([
  ['no data', null, undefined, null],
  ['nothing new', { hasUpdate: false, latestVersion: '2.2.7' }, undefined, null],
  ['something new', newer, undefined, { latestVersion: 'V2.3.0', forceUpdate: false }],
  ['the skipped version', newer, '2.3.0', null],
  ['another version than the skipped one', newer, '2.2.9', { latestVersion: 'V2.3.0' }],
  ['a forced update of the skipped version', { ...newer, forceUpdate: true }, '2.3.0', { forceUpdate: true }],
  [
    'a running version that is too old',
    { ...newer, minSupportedVersion: '99' },
    '2.3.0',
    { forceUpdate: true },
  ],
  [
    'a running version just new enough',
    { ...newer, minSupportedVersion: clientAppVersion },
    undefined,
    { forceUpdate: false },
  ],
])('the automatic check with %s', async (_, data, skipped, expected) => {
  reply(data)
  const app = await launch()
  if (skipped) app.writeStorage('skippedUpdateVersion', skipped)
  const found = await app.checkAppUpdate()
  expected ? expect(found).toMatchObject(expected) : expect(found).toBeNull()
})

test('one request per launch: null while it is pending, afterwards its cached result', async () => {
  let answer = (_: unknown) => {}
  // Keeps the request open until the test calls `answer`.
  request.mockReturnValue(new Promise(resolve => (answer = resolve)))
  const app = await launch()
  const first = app.checkAppUpdate()
  expect(await app.checkAppUpdate()).toBeNull()
  answer({ data: newer })
  expect(await first).toMatchObject(newer)
  expect(await app.checkAppUpdate()).toMatchObject(newer)
  // Dismissal is checked before the cache, so it hides a result that is already there.
  app.dismissUpdateForLaunch()
  expect(await app.checkAppUpdate()).toBeNull()
  expect(request).toHaveBeenCalledTimes(1)
})

test('a check that failed is repeated only on request', async () => {
  request.mockRejectedValueOnce(new Error('offline'))
  const app = await launch()
  expect(await app.checkAppUpdate()).toBeNull()
  reply(newer)
  // Null although the service would answer now: the failed attempt has used up the launch's one
  // automatic request.
  expect(await app.checkAppUpdate()).toBeNull()
  expect(await app.handleCheckUpdate()).toBe(true)
  expect(app.updateDialog.updateInfo).toMatchObject(newer)
})

test('a skipped version is not offered in later launches, until the user checks for updates', async () => {
  reply(newer)
  let app = await launch()
  // Not awaited here, since the promise stays open until the dialog closes, which the skip below
  // does.
  const shown = app.offerAppUpdate()
  await vi.waitFor(() => expect(app.updateDialog.updateInfo).not.toBeNull())
  app.handleSkipUpdate()
  await shown
  expect(app.readStorage('skippedUpdateVersion')).toBe('2.3.0')
  // A new launch forgets the dismissal, so the null that follows can come only from the stored
  // version.
  app = await launch()
  expect(await app.checkAppUpdate()).toBeNull()
  expect(await app.checkAppUpdateNow()).toMatchObject(newer)
  expect(await app.checkAppUpdate()).toMatchObject(newer)
  // The check on request removed the stored version, so the offer also survives a restart.
  app = await launch()
  expect(await app.checkAppUpdate()).toMatchObject(newer)
})

/**
 * 64 hex digits, the length of a SHA-256 digest.
 */
const digest = 'ab'.repeat(32)
// The first row differs only in case, which must not matter. Without a described digest the file
// is removed unhashed, and a failed download leaves no file to remove.
test.each([
  ['the described package', digest.toUpperCase(), digest, ['download', 'sha256', 'install'], undefined],
  ['another package', digest, 'cd'.repeat(32), ['download', 'sha256', 'remove'], 'version.安装失败'],
  ['a package without a description', undefined, digest, ['download', 'remove'], 'version.安装失败'],
  ['a broken download', digest, undefined, ['download'], 'version.下载失败'],
])('%s is installed only when its digest fits', async (_, described, actual, steps, message) => {
  reply({ ...newer, downloadUrl: 'https://example.com/app.apk', packageSha256: described })
  const app = await launch()
  const done: string[] = []
  const percents: unknown[] = []
  // The comma expression notes the step's name and then returns its result.
  const step = (name: string, result?: unknown) => async () => (done.push(name), result)
  const installer = {
    async download(_url: string, onProgress: (loaded: number, total: number) => void) {
      done.push('download')
      // 1 of 3 gives 33 percent, rounded down; a total of 0 means an unknown size and gives null.
      for (const [loaded, total] of [
        [1, 3],
        [5, 0],
      ]) {
        onProgress(loaded, total)
        percents.push(app.updateDialog.downloadPercent)
      }
      if (!actual) throw new Error('status 404')
      return 'file'
    },
    sha256: step('sha256', actual),
    remove: step('remove'),
    install: step('install'),
  }
  vi.stubGlobal('window', { quenvaleHost: { osName: 'Android', plugins: { installer } } })
  void app.offerAppUpdate()
  await vi.waitFor(() => expect(app.updateDialog.updateInfo).not.toBeNull())
  // The first call sets `isDownloading` before it waits for anything, so the second returns at
  // once and no step appears twice.
  await Promise.all([app.handleDoUpdate(), app.handleDoUpdate()])
  expect(done).toEqual(steps)
  expect(percents).toEqual([33, null])
  expect(app.toast()).toBe(message)
  expect(app.updateDialog.isDownloading).toBe(false)
})

test('a download that stalls for two minutes can be started again', async () => {
  reply({ ...newer, forceUpdate: true })
  const app = await launch()
  // Only after the launch, so that the imports still run on real timers.
  vi.useFakeTimers()
  let progress = (_loaded: number, _total: number) => {}
  const download = vi.fn((_url: string, onProgress: typeof progress) => {
    progress = onProgress
    return new Promise(() => {})
  })
  vi.stubGlobal('window', { quenvaleHost: { osName: 'Android', plugins: { installer: { download } } } })
  void app.offerAppUpdate()
  // Lets the check's promises settle, so that the dialog has its update before the download
  // starts.
  await vi.advanceTimersByTimeAsync(0)
  void app.handleDoUpdate()
  await vi.advanceTimersByTimeAsync(119_000)
  progress(1, 2)
  // 238 seconds have passed in all, but only 119 since the last progress, which restarted the two
  // minutes. One more second reaches the limit.
  await vi.advanceTimersByTimeAsync(119_000)
  expect(app.updateDialog.isDownloading).toBe(true)
  await vi.advanceTimersByTimeAsync(1000)
  expect([app.updateDialog.isDownloading, app.toast()]).toEqual([false, 'version.下载失败'])
  void app.handleDoUpdate()
  expect(download).toHaveBeenCalledTimes(2)
})

test('a store that does not open is reported', async () => {
  reply({ ...newer, forceUpdate: true, storeUrl: 'itms-apps://quenvale' })
  const app = await launch()
  const openUrl = vi.fn(() => {
    throw new Error('no such app')
  })
  // Without an installer plugin the update goes to the store URL instead of a download.
  vi.stubGlobal('window', { quenvaleHost: { osName: 'iOS', openUrl } })
  void app.offerAppUpdate()
  await vi.waitFor(() => expect(app.updateDialog.updateInfo).not.toBeNull())
  await app.handleDoUpdate()
  await vi.waitFor(() => expect(app.toast()).toBe('version.商店没有打开'))
})
