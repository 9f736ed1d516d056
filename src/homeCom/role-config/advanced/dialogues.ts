import { computed, proxyRefs } from 'vue'
import type { AgentConfigRecord } from '@/api/modules/agent'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { dialogueText, parseDialogue, type Line } from './dialogue-text'
import { createNumberedTabs } from './numbered-tabs'

const maxDialogues = 5
const maxLines = 10
export const lineMaxChars = 100

interface Dialogue {
  /** The text that the service sent. */
  stored?: string
  lines: Line[]
  input: string
  /** The line that the input replaces. */
  editing?: Line
}

const nextRole = ({ lines }: Dialogue): Line['role'] => (lines.at(-1)?.role === 'user' ? 'assistant' : 'user')

/** With the text that stands in the field without having been sent. */
function linesOf(dialogue: Dialogue): Line[] {
  const { lines, editing } = dialogue
  const text = dialogue.input.trim()
  if (!text) return lines
  if (editing) return lines.map(line => (line === editing ? { ...line, text } : line))
  return lines.length < maxLines ? [...lines, { role: nextRole(dialogue), text }] : lines
}

/** The example dialogues that show how the doll talks. The actions apply to the selected one. */
export function createDialogues() {
  const tabs = createNumberedTabs<Dialogue>()

  function add() {
    if (tabs.items.length >= maxDialogues) showToast(t('roleConfig.dialogueMaxTip'))
    else tabs.add({ lines: [], input: '' })
  }

  function send() {
    const dialogue = tabs.selected!
    if (!dialogue.input.trim()) return showToast(t('roleConfig.inputMessagePlease'))
    if (!dialogue.editing && dialogue.lines.length >= maxLines)
      return showToast(t('roleConfig.messageMaxTip'))
    dialogue.lines = linesOf(dialogue)
    dialogue.input = ''
    dialogue.editing = undefined
  }

  function removeLastLine() {
    const dialogue = tabs.selected!
    const removed = dialogue.lines.pop()
    if (!removed) showToast(t('roleConfig.noMessageToDelete'))
    else if (removed === dialogue.editing) Object.assign(dialogue, { editing: undefined, input: '' })
  }

  const placeholder = computed(() => {
    if (tabs.selected?.editing) return t('roleConfig.editMessagePlaceholder')
    const isDollNext = tabs.selected && nextRole(tabs.selected) === 'assistant'
    return t(isDollNext ? 'roleConfig.inputAssistantMessage' : 'roleConfig.inputUserMessage')
  })

  return proxyRefs({
    tabs,
    placeholder,
    add,
    send,
    edit: (line: Line) => void Object.assign(tabs.selected!, { editing: line, input: line.text }),
    removeLastLine,
    load: (record: AgentConfigRecord) =>
      tabs.reset(
        (record.dialogueStyles ?? []).map(stored => ({ stored, lines: parseDialogue(stored), input: '' })),
      ),
    fields: () => ({
      dialogueStyles: tabs.items.map(dialogue => dialogueText(linesOf(dialogue), dialogue.stored)),
    }),
  })
}
