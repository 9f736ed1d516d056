import { readStorage, writeStorage } from '@/platform/storage'
import { userStore } from '@/store/user'
import { readList } from '@/utils/format/values'

interface Entry {
  id: string
  /** The user's storage id. */
  buyer: string
}

/** A stored list of purchases that are not settled yet. Each belongs to one of the users of this phone. */
export function createLedger<Purchase extends Entry>(storageKey: string) {
  const all = () => readList(readStorage<Purchase[]>(storageKey))
  const isOwn = ({ buyer }: Entry) => userStore.isLoggedIn() && buyer === userStore.storageId()
  return {
    all,
    isOwn,
    own: () => all().filter(isOwn),
    /** Adds a purchase, or replaces the one with its id. */
    put(purchase: Purchase) {
      writeStorage(storageKey, [...all().filter(({ id }) => id !== purchase.id), purchase])
    },
    /** False when it was gone already. */
    remove({ id }: Purchase): boolean {
      const before = all()
      const others = before.filter(purchase => purchase.id !== id)
      writeStorage(storageKey, others)
      return others.length < before.length
    },
  }
}
