import type { QuizDraft } from '../../src/api/modules/personaQuiz'
import { ownAgent } from '../agents'
import { personaFromAnswers, sampleQuestions, withOptions } from '../role/persona'
import type { Service } from '../service'
import { slice } from '../state'

/** `drafts` are by doll id. */
export const quizOf = slice(() => ({ groups: sampleQuestions(), drafts: new Map<string, QuizDraft>() }))

export function personaQuiz(service: Service) {
  service.on('GET /app/persona-quiz/questions', call => quizOf(call).groups)
  service.on('GET /app/persona-quiz/draft', call => {
    const { drafts, groups } = quizOf(call)
    const draft = drafts.get(ownAgent(call, call.query.agentId).agentId)
    return draft ? { ...draft, answers: withOptions(groups, draft.answers ?? {}) } : null
  })
  service.on('POST /app/persona-quiz/draft', call => {
    const { agentId, ...draft } = call.body
    quizOf(call).drafts.set(ownAgent(call, agentId).agentId, draft)
  })
  service.on('POST /app/persona-quiz/generate', call => {
    const { agentName } = ownAgent(call, call.body.agentId)
    return { prompt: personaFromAnswers(call, agentName, quizOf(call).groups, call.body.answers) }
  })
}
