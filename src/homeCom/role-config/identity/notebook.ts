/*
 * Stores a text and two stacks of earlier and undone values. Typing pushes onto the first stack
 * and empties the second; undo and redo move values between them.
 */
import { computed, proxyRefs, reactive, ref } from 'vue'

const maxUndoSteps = 50

/** A text with undo and redo. Every assignment to `text` is one step. */
export function createNotebook() {
  const current = ref('')
  const undoSteps = reactive<string[]>([])
  const redoSteps = reactive<string[]>([])

  const text = computed({
    get: () => current.value,
    set(next) {
      if (next === current.value) return
      // `push` returns the new length, so the 51st step drops the oldest.
      if (undoSteps.push(current.value) > maxUndoSteps) undoSteps.shift()
      redoSteps.length = 0
      current.value = next
    },
  })

  function step(from: string[], to: string[]) {
    if (!from.length) return
    to.push(current.value)
    // Writes `current` directly, because the setter of `text` would empty the redo steps.
    current.value = from.pop()!
  }

  return proxyRefs({
    text,
    canUndo: computed(() => undoSteps.length > 0),
    canRedo: computed(() => redoSteps.length > 0),
    undo: () => step(undoSteps, redoSteps),
    redo: () => step(redoSteps, undoSteps),
    clear: () => void (text.value = ''),
    /** Sets the text and forgets the history. */
    reset(initial: string) {
      current.value = initial
      undoSteps.length = redoSteps.length = 0
    },
  })
}
