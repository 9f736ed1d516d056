import { call } from '../call'

export const personaQuiz = {
  questions: call()('GET /app/persona-quiz/questions'),
  getDraft: call()('GET /app/persona-quiz/draft'),
  saveDraft: call()('POST /app/persona-quiz/draft'),
  generate: call()('POST /app/persona-quiz/generate'),
}
