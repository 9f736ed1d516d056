import type { QuizAnswers, QuizQuestion } from '@/api/modules/personaQuiz'
import { toggled } from '@/utils/format/lists'

export interface Answer {
  /** The chosen options, or the typed text as the only element. */
  values: string[]
  /** The user's own answer beside the options; undefined while its field is closed. */
  custom?: string
}

/** By question code. */
export type Answers = Record<string, Answer | undefined>

export const isAnswered = (answer?: Answer): boolean =>
  Boolean(answer?.values.length || answer?.custom?.trim())

export function toggleOption({ inputType }: QuizQuestion, values: string[], option: string): string[] {
  if (inputType === 'multi') return toggled(values, option)
  return values.includes(option) ? [] : [option]
}

export const fromDraft = (stored?: QuizAnswers | null): Answers =>
  Object.fromEntries(
    Object.entries(stored ?? {}).map(([code, answer]) => [
      code,
      {
        values: Array.isArray(answer?.values) ? [...answer.values] : [],
        custom: answer?.custom || undefined,
      },
    ]),
  )

/** Includes answers to questions that are no longer in the bank. */
export function payloadAnswers(answers: Answers): QuizAnswers {
  const payload: QuizAnswers = {}
  for (const [code, answer] of Object.entries(answers))
    if (answer && isAnswered(answer))
      payload[code] = {
        values: answer.values.filter(value => value.trim()),
        custom: answer.custom?.trim() || null,
      }
  return payload
}
