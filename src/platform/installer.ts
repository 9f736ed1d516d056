import { isAndroidPlatform, nativePlugin } from './host'

/** Replaces the app by a newer package; only an Android host can. */
export interface PackageInstaller {
  /**
   * Downloads the package into the app's files and returns its path; rejects if it is incomplete. Ends an earlier
   * download that still runs.
   */
  download(url: string, onProgress: (loaded: number, total: number) => void): Promise<string>
  /** The file's digest as hexadecimal text. */
  sha256(path: string): Promise<string>
  remove(path: string): Promise<void>
  /** Installs the package and starts the new version. */
  install(path: string): Promise<void>
}

export const packageInstaller = (): PackageInstaller | undefined =>
  isAndroidPlatform() ? nativePlugin<PackageInstaller>('installer') : undefined
