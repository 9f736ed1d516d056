import { api } from '@/api'
import type { NoteDraft, TaskDraft, WacalEvent } from '@/api/modules/wacal'
import { saveShowLike, succeeds } from '@/features/calendar/shows'
import { askConfirm } from '@/shell/dialogs'
import { absorbDoubleTap } from '@/shell/double-tap'
import { t } from '@/texts'
import type { Sources } from './sources'

export function createChanges(sources: Sources) {
  async function change(request: Promise<unknown>, failure?: string) {
    const saved = await succeeds(request, failure)
    if (saved) void sources.reloadEvents()
    return saved
  }

  const confirmDeletion = (title: string, content: string) =>
    askConfirm({ title, content, confirmText: t('common.delete'), tone: 'danger' })

  return {
    addNote: (draft: NoteDraft) => change(api.wacal.createNote(draft), t('wacal.saveFailed')),
    addTask: (draft: TaskDraft) => change(api.wacal.createTodo(draft), t('wacal.saveFailed')),

    async toggleDone({ taskId, done }: WacalEvent) {
      if (!taskId) return
      absorbDoubleTap() // the next row is about to move under the finger
      await change(done ? api.wacal.restoreTodo(taskId) : api.wacal.completeTodo(taskId))
    },

    /** Asks first. Only notes and the user's own to-dos can be deleted. */
    async remove({ type, noteId, taskId }: WacalEvent) {
      if (
        type === 'note' &&
        noteId &&
        (await confirmDeletion(t('wacal.deleteNoteTitle'), t('wacal.deleteNoteConfirm')))
      )
        await change(api.wacal.deleteNote(noteId), t('wacal.deleteFailed'))
      if (
        type === 'task' &&
        taskId &&
        (await confirmDeletion(t('wacal.deleteTodoTitle'), t('wacal.deleteTodoConfirm')))
      )
        await change(api.wacal.deleteTodo(taskId), t('wacal.deleteFailed'))
    },

    async toggleLike({ showId, liked }: WacalEvent) {
      if (!showId || !(await saveShowLike(showId, !liked))) return
      for (const event of sources.allEvents())
        if (event.type === 'show' && event.showId === showId) event.liked = !liked
      // A response that is still on its way may have been made before the change.
      if (sources.month.loading || sources.upcoming.loading) await sources.reloadEvents()
    },
  }
}
export type Changes = ReturnType<typeof createChanges>
