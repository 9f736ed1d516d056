import { shallowRef, type Component } from 'vue'
import { addHook, appBackHandlers, topPage } from './pages'

export interface ConfirmOptions {
  title?: string
  /** Its line breaks show as line breaks. */
  content?: string
  confirmText?: string
  cancelText?: string
  showCancel?: boolean
  tone?: 'gold' | 'danger' | 'warning' | 'success'
  /** Replaces the tone's icon. */
  icon?: Component
  /** A tap beside the card dismisses it. */
  maskClosable?: boolean
  /** Must be typed before the confirm button works. */
  confirmWord?: string
  confirmTip?: string
  confirmPlaceholder?: string
}

export interface ActionSheetOptions {
  title?: string
  items?: (string | { text: string; tone?: 'default' | 'danger' })[]
  cancelText?: string
}

interface Question<Options, Answer> {
  options: Options
  answer: (answer: Answer) => void
}

/** Calls `close` on a back press and when the top page unloads, until the returned function is called. */
function closeWithPage(close: () => void): () => void {
  const handler = () => {
    close()
    return true
  }
  const removers = [appBackHandlers, topPage()?.hooks.unload ?? []].map(list => addHook(list, handler))
  return () => removers.forEach(remove => remove())
}

/** One question at a time: a newer one, a back press and the closing of its page answer it with `none`. */
export function asker<Options, Answer>(none: Answer) {
  const open = shallowRef<Question<Options, Answer> | null>(null)
  const ask = (options: Options): Promise<Answer> => {
    open.value?.answer(none)
    return new Promise(resolve => {
      const question: Question<Options, Answer> = {
        options,
        answer(answer) {
          if (open.value !== question) return
          open.value = null
          release()
          resolve(answer)
        },
      }
      const release = closeWithPage(() => question.answer(none))
      open.value = question
    })
  }
  return { open, ask }
}

const confirm = asker<ConfirmOptions, boolean | null>(null)
const sheet = asker<ActionSheetOptions, number>(-1)

/** True when the user confirms. */
export const askConfirm = async (options: ConfirmOptions) => (await confirm.ask(options)) === true

/** For a question whose cancel button acts too. Back, a tap beside the card and a newer question dismiss it. */
export async function askQuestion(options: ConfirmOptions): Promise<'confirm' | 'cancel' | 'dismissed'> {
  const answer = await confirm.ask(options)
  return answer === null ? 'dismissed' : answer ? 'confirm' : 'cancel'
}

/** Offers choices in a bottom sheet; returns the index of the chosen one, or -1. */
export const askAction = sheet.ask

/** The open questions, for the components in App.vue that show them. */
export const openConfirm = confirm.open
export const openActionSheet = sheet.open
