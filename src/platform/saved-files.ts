/** The app's private file area: files that outlast a restart, named by a path that fits into the local storage. */
import { randomId } from './random'

const storeName = 'files'

/** Bytes instead of a Blob, which WebKit refuses to store in private browsing. */
interface SavedFile {
  bytes: ArrayBuffer
  type: string
}

function openDatabase(): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open('quenvale-files', 1)
    request.onupgradeneeded = () => request.result.createObjectStore(storeName)
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}

/** Settles with the transaction, because a full disk shows only when it commits. */
async function transact<Result>(
  mode: IDBTransactionMode,
  act: (store: IDBObjectStore) => IDBRequest<Result>,
) {
  const database = await openDatabase()
  try {
    const transaction = database.transaction(storeName, mode)
    const request = act(transaction.objectStore(storeName))
    return await new Promise<Result>((resolve, reject) => {
      transaction.oncomplete = () => resolve(request.result)
      transaction.onabort = () => reject(transaction.error)
    })
  } finally {
    database.close()
  }
}

/** Returns the path of the saved copy. */
export async function saveFile(file: Blob): Promise<string> {
  const path = `saved/${randomId()}`
  const saved: SavedFile = { bytes: await file.arrayBuffer(), type: file.type }
  await transact('readwrite', store => store.put(saved, path))
  return path
}

export async function readSavedFile(path: string): Promise<Blob | undefined> {
  const saved = await transact<SavedFile | undefined>('readonly', store => store.get(path))
  return saved && new Blob([saved.bytes], { type: saved.type })
}

export const removeSavedFile = (path: string): Promise<void> =>
  transact('readwrite', store => store.delete(path))
