import { onScopeDispose, proxyRefs, ref, watch } from 'vue'
import { useTimer } from '@/utils/async/timer'
import type {
  GalaxyCallbacks,
  GalaxyCommand,
  GalaxyRenderer,
  GalaxySceneData,
  GalaxySelection,
  Swipe,
} from './contract'

const answerTimeout = 8000

interface GalaxyOptions {
  sceneData: () => GalaxySceneData
  onSelect: (selection: GalaxySelection) => void
  onSwipe: (swipe: Swipe) => void
  onUnavailable: () => void
}

type StartRenderer = (element: HTMLElement, callbacks: GalaxyCallbacks) => GalaxyRenderer | undefined

const loadRenderer = async (): Promise<StartRenderer> => (await import('./render/galaxy-render')).galaxyRender

/** The page's side of the renderer. Once it is unavailable, it stays so for the rest of the visit. */
export function useGalaxy(
  { sceneData, onSelect, onSwipe, onUnavailable }: GalaxyOptions,
  load = loadRenderer,
) {
  const state = ref<'starting' | 'ready' | 'unavailable'>('starting')
  const readyTimer = useTimer()
  const captureTimer = useTimer()
  let renderer: GalaxyRenderer | undefined
  /** Commands that were sent before the renderer's code arrived. */
  const waiting: GalaxyCommand[] = []
  let seq = 0
  let capture: { requestId: string; resolve: (dataURL?: string) => void } | undefined

  function send(command: GalaxyCommand) {
    if (renderer) renderer.onCommand({ ...command, seq: ++seq })
    else if (state.value === 'starting') waiting.push(command)
  }

  function endCapture(dataURL?: string) {
    captureTimer.cancel()
    capture?.resolve(dataURL)
    capture = undefined
  }

  function dispose() {
    state.value = 'unavailable'
    readyTimer.cancel()
    endCapture()
    send({ type: 'dispose' })
    renderer = undefined
  }
  onScopeDispose(dispose)

  function giveUp() {
    if (state.value === 'unavailable') return
    dispose()
    onUnavailable()
  }

  const callbacks: GalaxyCallbacks = {
    receiveGalaxyReady() {
      readyTimer.cancel()
      if (state.value === 'starting') state.value = 'ready'
    },
    receiveGalaxySelection: onSelect,
    receiveGalaxySwipe: onSwipe,
    receiveGalaxyCapture({ requestId, dataURL, error }) {
      if (requestId === capture?.requestId) endCapture(error ? undefined : dataURL)
    },
    receiveGalaxyUnavailable: giveUp,
  }

  watch(sceneData, data => renderer?.onSceneData(data))

  return proxyRefs({
    state,
    send,
    async start(element: HTMLElement) {
      readyTimer.start(answerTimeout, giveUp)
      const startRenderer = await load().catch(giveUp)
      if (!startRenderer || state.value !== 'starting') return
      renderer = startRenderer(element, callbacks)
      renderer?.onSceneData(sceneData())
      waiting.splice(0).forEach(send)
    },
    /** A data URL of the galaxy as it shows; undefined when there is no picture in time, or a newer request. */
    requestCapture: () =>
      new Promise<string | undefined>(resolve => {
        endCapture()
        if (state.value !== 'ready') return resolve(undefined)
        const requestId = `growth_${Date.now()}_${Math.random()}`
        capture = { requestId, resolve }
        captureTimer.start(answerTimeout, endCapture)
        send({ type: 'capture', payload: { requestId } })
      }),
  })
}

export type Galaxy = ReturnType<typeof useGalaxy>
