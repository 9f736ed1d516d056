export type Viewport = '脸部' | '身体'
export type TextureTarget = 'all' | 'face' | 'eyes'
export type MaskMode = 'left' | 'right' | 'both'

export interface AvatarPartSpec {
  slotKey: string
  /** Of a GLB file. */
  url: string
  color?: string
  /** A slot that is emptied in the same step in which this part is placed. */
  exclusiveSlotKey?: string
}

/** One layer of a composed texture: the picture `base`, and `color` painted through the masks. Empty means none. */
export interface MakeupLayerSpec {
  base: string
  target: TextureTarget
  mask?: string
  leftMask?: string
  rightMask?: string
  color?: string
  maskMode?: MaskMode
}

export interface SlotColor {
  slotKey: string
  color: string
}

export interface ApplyTexturePayload {
  targetSlotKeys: string[]
  /** Drawn on the head: face and eyes have a texture each. */
  isMakeup: boolean
  /** What the texture lies on; empty for the part's look. */
  skinColor: string
  /** A single picture, used when there are no layers. */
  url: string
  makeupLayers: MakeupLayerSpec[]
  textureTarget: TextureTarget
}

/**
 * What the editor can tell its 3D view. Commands start in the order of the calls and do not wait for each other; of
 * two that concern the same slot or texture the later wins, and the earlier rejects as "superseded". A request that
 * takes two minutes, or is still open when the page closes, rejects too.
 */
export interface AvatarCommands {
  /** True once the device has refused to draw in 3D; every command fails then. Reactive. */
  isUnsupported?: boolean
  /** Replaces the whole doll and frames it. When some parts fail it rejects, and the others stay on view. */
  initModel(parts: AvatarPartSpec[]): Promise<void>
  replacePart(part: AvatarPartSpec): Promise<void>
  removePart(slotKey: string): void
  changeViewport(viewport: Viewport): void
  /**
   * Takes the part's textures off, and supersedes a texture that is being composed. An empty colour gives the model's
   * own look back.
   */
  applySkinColor(payload: SlotColor): void
  /** Takes the part's textures off. */
  applyPartColor(payload: SlotColor): void
  applyTexture(payload: ApplyTexturePayload): Promise<void>
  clearTexture(slotKeys: string[]): void
  /** A PNG data URL of the view, also while it is hidden. Rejects after 8 s, or when a newer capture replaces it. */
  captureImage(): Promise<string>
}
