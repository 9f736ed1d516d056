import { computed, shallowRef, type Component } from 'vue'
import { addHook, appBackHandlers, topPage, type Page } from './pages'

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
  page?: Page
  options: Options
  answer: (answer: Answer) => void
}

/**
 * One question at a time: a newer one, a back press and the closing of its page answer it with `none`. It shows only
 * while its page is on top.
 */
export function asker<Options, Answer>(none: Answer) {
  const latest = shallowRef<Question<Options, Answer> | null>(null)
  const open = computed(() => (latest.value?.page === topPage() ? latest.value : null))
  /** The question closes without an answer when it has become `needless`. */
  const ask = (options: Options, needless?: Promise<unknown>): Promise<Answer> => {
    latest.value?.answer(none)
    return new Promise(resolve => {
      const page = topPage()
      const question: Question<Options, Answer> = {
        page,
        options,
        answer(answer) {
          if (latest.value !== question) return
          latest.value = null
          for (const remove of removers) remove()
          resolve(answer)
        },
      }
      function dismiss() {
        const isOpen = open.value === question
        if (isOpen) question.answer(none)
        return isOpen
      }
      const removers = [
        addHook(appBackHandlers, dismiss),
        addHook(page?.hooks.unload ?? [], () => question.answer(none)),
      ]
      latest.value = question
      void needless?.then(() => question.answer(none))
    })
  }
  return { open, ask }
}

const confirm = asker<ConfirmOptions, boolean | null>(null)
const sheet = asker<ActionSheetOptions, number>(-1)

/** True when the user confirms. */
export const askConfirm = async (...question: Parameters<typeof confirm.ask>) =>
  (await confirm.ask(...question)) === true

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
