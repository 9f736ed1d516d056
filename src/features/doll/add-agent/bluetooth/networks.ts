import type { WifiApRecord } from '@/platform/provisioning'

export type Network = Required<WifiApRecord>

/** One entry per name, from its strongest access point; the strongest network first. */
export function mergeNetworks(records: WifiApRecord[]): Network[] {
  const strongest = new Map<string, Network>()
  for (const { ssid, rssi, auth } of records) {
    if (ssid && rssi > (strongest.get(ssid)?.rssi ?? -Infinity)) strongest.set(ssid, { ssid, rssi, auth })
  }
  return [...strongest.values()].sort((a, b) => b.rssi - a.rssi)
}

export const signalColor = (rssi: number) => (rssi >= -55 ? '#4caf50' : rssi >= -70 ? '#f0a020' : '#e05555')
