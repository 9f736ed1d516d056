import { computed, proxyRefs } from 'vue'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import type { LoadedRecord } from '../section'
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
  /** The index of the line that the input replaces. */
  editing?: number
}

const nextRole = ({ lines }: Dialogue): Line['role'] => (lines.at(-1)?.role === 'user' ? 'assistant' : 'user')

const editedLine = ({ lines, editing = -1 }: Dialogue): Line | undefined => lines[editing]
const isTyped = (dialogue: Dialogue) => !!dialogue.input && dialogue.input !== editedLine(dialogue)?.text

/** The example dialogues that show how the doll talks. The actions apply to the selected one. */
export function createDialogues() {
  const tabs = createNumberedTabs<Dialogue>()

  function add() {
    if (tabs.items.length >= maxDialogues) showToast(t('roleConfig.dialogueMaxTip'))
    else tabs.add({ lines: [], input: '' })
  }

  function send() {
    const dialogue = tabs.selected!
    const text = dialogue.input.trim()
    if (!text) return showToast(t('roleConfig.inputMessagePlease'))
    const line = editedLine(dialogue)
    if (line) line.text = text
    else if (dialogue.lines.length >= maxLines) return showToast(t('roleConfig.messageMaxTip'))
    else dialogue.lines.push({ role: nextRole(dialogue), text })
    dialogue.input = ''
    dialogue.editing = undefined
  }

  function removeLastLine() {
    const dialogue = tabs.selected!
    const removed = dialogue.lines.pop()
    if (!removed) showToast(t('roleConfig.noMessageToDelete'))
    else if (dialogue.editing === dialogue.lines.length)
      Object.assign(dialogue, { editing: undefined, input: '' })
  }

  const placeholder = computed(() => {
    if (tabs.selected && editedLine(tabs.selected)) return t('roleConfig.editMessagePlaceholder')
    const isDollNext = tabs.selected && nextRole(tabs.selected) === 'assistant'
    return t(isDollNext ? 'roleConfig.inputAssistantMessage' : 'roleConfig.inputUserMessage')
  })

  return proxyRefs({
    tabs,
    placeholder,
    add,
    send,
    edit: (index: number) =>
      void Object.assign(tabs.selected!, { editing: index, input: tabs.selected!.lines[index].text }),
    removeLastLine,
    load: ({ dialogueStyles, typed }: LoadedRecord) =>
      tabs.reset(
        (dialogueStyles ?? []).map((stored, index) => ({
          stored,
          lines: parseDialogue(stored),
          input: '',
          ...typed?.dialogues?.[index],
        })),
      ),
    fields: () => ({ dialogueStyles: tabs.items.map(({ lines, stored }) => dialogueText(lines, stored)) }),
    typed: () => ({
      dialogues: tabs.items.some(isTyped)
        ? tabs.items.map(({ input, editing }) => ({ input, editing }))
        : undefined,
    }),
  })
}
