import { call, listCall, writing, type Id } from '../call'

export interface QuizQuestion {
  /** Unique in the whole bank. */
  code: string
  title: string
  hint?: string | null
  /** "single", "multi", "text" or "textarea". */
  inputType: string
  options?: string[] | null
  /** 1 = an own answer may be written beside the options. */
  allowCustom?: number
  /** 1 = required. */
  required?: number
  maxLength?: number | null
}

/** One page of the questionnaire. */
export interface QuizGroup {
  code: string
  title: string
  subtitle?: string | null
  questions: QuizQuestion[]
}

/** By question code. */
export type QuizAnswers = Record<string, { values: string[]; custom: string | null } | null>

export interface QuizDraft {
  answers?: QuizAnswers | null
  lastGroupCode?: string | null
}

export const personaQuiz = {
  questions: listCall<QuizGroup>()('GET /app/persona-quiz/questions'),
  getDraft: call<QuizDraft | null>()('GET /app/persona-quiz/draft', (agentId: Id) => ({ agentId })),
  saveDraft: call<void, QuizDraft & { agentId: Id }>({ asksLogin: false })('POST /app/persona-quiz/draft'),
  clearDraft: call()('DELETE /app/persona-quiz/draft', (agentId: Id) => ({ agentId })), // for a later page
  generate: call<{ prompt?: string } | null, { agentId: Id; answers: QuizAnswers }>({
    ...writing,
    isRepeatable: true,
  })('POST /app/persona-quiz/generate'),
}
