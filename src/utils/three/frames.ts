/** Called before each drawing with `performance.now()`; returns whether it needs another frame. */
type Step = (now: number) => boolean

/** Drawing on demand: all that changes before the next animation frame is drawn once, and nothing while paused. */
export function createFrames(draw: () => void) {
  const steps = new Set<Step>()
  let frame: number | undefined
  let paused = false

  function run() {
    for (const step of [...steps]) if (!step(performance.now())) steps.delete(step)
    frame = undefined
    draw()
    if (steps.size) invalidate()
  }

  function invalidate() {
    if (!paused) frame ??= requestAnimationFrame(run)
  }

  return {
    invalidate,
    /** Runs `step` in every frame until it returns false or the returned function is called. */
    animate(this: void, step: Step): () => void {
      steps.add(step)
      invalidate()
      return () => steps.delete(step)
    },
    setPaused(value: boolean) {
      paused = value
      if (frame !== undefined) cancelAnimationFrame(frame)
      frame = undefined
      invalidate()
    },
  }
}
