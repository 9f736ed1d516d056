import { isAndroidPlatform, nativePlugin } from './host'

/** Replaces the app by a newer package; only an Android host can. */
export interface PackageInstaller {
  /** Loads the package into the app's own files and gives its path; rejects unless it came whole. */
  download(url: string, onProgress: (loaded: number, total: number) => void): Promise<string>
  /** The file's digest as hexadecimal text. */
  sha256(path: string): Promise<string>
  remove(path: string): Promise<void>
  /** Hands the package to the system and starts the new version. */
  install(path: string): Promise<void>
}

export const packageInstaller = (): PackageInstaller | undefined =>
  isAndroidPlatform() ? nativePlugin<PackageInstaller>('installer') : undefined
