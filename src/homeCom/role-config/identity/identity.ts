/*
 * Holds the doll's name and its persona, whose text lives in a notebook. `load` resets that
 * notebook's history, while a description or quiz result is assigned as one step that the user can
 * undo. Quiz results come with an event or wait in `pendingPersonas`, both told apart by the
 * agent's id.
 */
import { computed, proxyRefs, ref } from 'vue'
import type { AgentConfigRecord } from '@/api/modules/agent'
import { pendingPersonas, personaLimit } from '@/features/doll/persona'
import { useAppEvent } from '@/shell/events'
import { cutText } from '@/utils/format/text'
import type { Member } from '../member'
import { createNotebook } from './notebook'

/** The doll's name and persona. */
export function createIdentity(agentId: string, member: Member) {
  const name = ref('')
  const persona = createNotebook()
  /** No editor shows these; they are sent back as they came. */
  let unedited = { agentCode: '', summaryMemory: '' }
  const personaMaxChars = computed(() =>
    personaLimit(member.info.currentBenefits?.personaMaxChars, member.info.personaMaxChars),
  )

  const applyRoleDescribe = (text: string) => void (persona.text = cutText(text, personaMaxChars.value))

  // The default is read before the body runs, so deleting the entry does not lose its text.
  // Without any text the persona stays as it is.
  function applyQuizResult(text = pendingPersonas.get(agentId)) {
    pendingPersonas.delete(agentId)
    if (text) applyRoleDescribe(text)
  }
  useAppEvent('personaQuiz:apply', result => result.agentId === agentId && applyQuizResult(result.text))

  return proxyRefs({
    name,
    persona,
    personaMaxChars,
    applyRoleDescribe,
    applyQuizResult,
    load(record: AgentConfigRecord) {
      name.value = record.agentName ?? ''
      persona.reset(record.systemPrompt ?? '')
      unedited = { agentCode: record.agentCode ?? '', summaryMemory: record.summaryMemory ?? '' }
    },
    fields: () => ({ ...unedited, agentName: name.value, systemPrompt: persona.text }),
  })
}
