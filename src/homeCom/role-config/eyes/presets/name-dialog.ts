import { computed, proxyRefs, ref } from 'vue'
import { asker } from '@/shell/dialogs'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { succeeds } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { firstCharacters } from '@/utils/format/text'
import type { EyeLibraryItem } from './items'
import type { Library } from './library'

export type NameDialog = ReturnType<typeof createNameDialog>

export const eyeAssetNameMax = 12
const cut = (name: string) => firstCharacters(name, eyeAssetNameMax)

/** Asks for the name of an upload, or renames an own item. */
export function createNameDialog(library: Library) {
  const { open, ask } = asker<EyeLibraryItem | undefined, string | undefined>(undefined)
  const text = ref('')
  const submitting = ref(false)

  function show(name = '', item?: EyeLibraryItem) {
    text.value = cut(name)
    return ask(item)
  }

  const confirm = exclusive(submitting, async () => {
    if (!open.value) return
    const { options: item, answer } = open.value
    const name = cut(text.value.trim())
    if (!item) return answer(name)
    if (!name) return showToast(t('roleConfig.eyeNameEmpty'))
    if (!(await succeeds(library.rename(item, name), t('roleConfig.renameEyeFailed')))) return
    answer(name)
    showToast(t('roleConfig.renameEyeSuccess'))
  })

  return proxyRefs({
    visible: computed(() => Boolean(open.value)),
    isRename: computed(() => Boolean(open.value?.options)),
    text,
    submitting,
    /** Resolves with the name, which may be empty, or with undefined when the user cancels. */
    askUploadName: (suggested?: string) => show(suggested),
    rename(item: EyeLibraryItem) {
      if (item.isMine) void show(item.name, item)
    },
    confirm,
    cancel() {
      if (!submitting.value) open.value?.answer(undefined)
    },
  })
}
