import { describeError } from './log'

/** What a host with a 3D engine of its own may place in the global scope to follow the doll editor. */
interface AvatarHost {
  UnityBridge?: { onAvatarPayloadChange?: (payload: object) => void }
  onAvatarUnityPayloadChange?: (json: string) => void
}

/** A receiver that throws does not stop the other. */
export function sendAvatarPayload(payload: object) {
  const host = globalThis as AvatarHost
  const receivers = [
    () => host.UnityBridge?.onAvatarPayloadChange?.(payload),
    () => host.onAvatarUnityPayloadChange?.(JSON.stringify(payload)),
  ]
  for (const send of receivers) {
    try {
      send()
    } catch (error) {
      console.warn('[avatar] the host refused the payload', describeError(error))
    }
  }
}
