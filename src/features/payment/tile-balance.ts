import { api } from '@/api'

const toCount = (value: unknown) => Math.max(0, Number(value) || 0)

export async function fetchTileBalance() {
  const { data } = await api.wa.getBalance()
  return {
    balance: toCount(data?.balance),
    todayUsed: toCount(data?.todayUsed),
    monthIn: toCount(data?.monthIn),
    monthOut: toCount(data?.monthOut),
  }
}
