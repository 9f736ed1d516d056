import type { AvatarCommands } from '../../src/diyVudPage/avatar/view/commands'

declare global {
  /** Set by `AvatarView.harness.vue`. */
  const view: AvatarCommands
}

/** The URL of one of the local service's models, textures or masks. */
export const studioUrl = (file: string) => `/chat/oss/image?objectPath=studio/${file}`

export const partSpec = (slotKey: string, model: string, color?: string) => ({
  slotKey,
  url: studioUrl(`models/${model}.glb`),
  color,
})
