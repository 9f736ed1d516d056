// All that passes between the page and the renderer. No texts do.

export interface Position {
  x: number
  y: number
  z: number
}

export interface GalaxyMemory {
  key: string
  type: 'memory'
  /** In the page's list. */
  sourceIndex: number
  mood: string
  /** From 0 to 1. */
  strength: number
  position: Position
}

export interface GalaxyMilestone {
  key: string
  type: 'milestone'
  sourceIndex: number
  category: string
  /** The memory that it orbits, or "". */
  parentKey: string
  orbit: number
  orbitAngle: number
  position: Position
}

/** Both lists are in date order. */
export interface GalaxySceneData {
  memories: GalaxyMemory[]
  milestones: GalaxyMilestone[]
}

export type GalaxySelection = Pick<GalaxyMemory | GalaxyMilestone, 'type' | 'sourceIndex'>

export interface Swipe {
  startX: number
  startY: number
  endX: number
  endY: number
  viewportWidth: number
}

export interface GalaxyCapture {
  requestId: string
  dataURL?: string
  error?: string
}

export type GalaxyCommand =
  /** With `open` the node is reported as selected, too. */
  | { type: 'focus'; payload: { key: string; open: boolean } }
  /** Lights the memories up to this share of their order. */
  | { type: 'scrub'; payload: { ratio: number } }
  | { type: 'capture'; payload: { requestId: string } }
  | { type: 'reset' | 'resize' | 'pause' | 'resume' | 'dispose' }

export type GalaxyRenderCommand = GalaxyCommand & { seq: number }

export interface GalaxyCallbacks {
  receiveGalaxyReady: () => void
  receiveGalaxySelection: (selection: GalaxySelection) => void
  receiveGalaxySwipe: (swipe: Swipe) => void
  receiveGalaxyCapture: (capture: GalaxyCapture) => void
  receiveGalaxyUnavailable: (failure: { reason: string }) => void
}

export interface GalaxyRenderer {
  onSceneData: (data: GalaxySceneData) => void
  onCommand: (command: GalaxyRenderCommand) => void
}
