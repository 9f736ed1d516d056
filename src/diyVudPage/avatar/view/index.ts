import { onMounted, onScopeDispose, type Ref } from 'vue'
import { onPageHide, onPageShow } from '@/shell/pages'
import { connectView } from './connection'
import type { AvatarCommands } from './commands'

/**
 * The editor's 3D view in `container`, which must have a size of its own and exist as long as the component. Commands
 * may be sent at once. Touch, resizing, pausing on a covered page and the release at the end need no commands.
 */
export function useAvatarView(container: Readonly<Ref<HTMLElement | null | undefined>>): AvatarCommands {
  const mounted = new Promise<void>(resolve => onMounted(resolve))
  const { commands, setVisible, close } = connectView(async () => {
    const [{ createRenderView }] = await Promise.all([import('./render-view'), mounted])
    return () => createRenderView(container.value!)
  })
  onPageShow(() => setVisible(true))
  onPageHide(() => setVisible(false))
  onScopeDispose(close)
  return commands
}
