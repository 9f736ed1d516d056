import { call, type Id } from '../call'

export const personaQuiz = {
  questions: call()('GET /app/persona-quiz/questions'),
  getDraft: call()('GET /app/persona-quiz/draft', (agentId: Id) => ({ agentId })),
  saveDraft: call()('POST /app/persona-quiz/draft'),
  clearDraft: call()('DELETE /app/persona-quiz/draft', (agentId: Id) => ({ agentId })),
  generate: call()('POST /app/persona-quiz/generate'),
}
