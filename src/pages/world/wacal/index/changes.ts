import { api } from '@/api'
import type { NoteDraft, TaskDraft, WacalEvent } from '@/api/modules/wacal'
import { saveShowLike } from '@/features/calendar/shows'
import { askConfirm } from '@/shell/dialogs'
import { absorbDoubleTap } from '@/shell/double-tap'
import { withLoading } from '@/shell/loading'
import { t } from '@/texts'
import { succeeds } from '@/utils/app/failure'
import { createOnce, ensureDeleted, repeatIfLost } from '@/utils/async/write'
import { wacalEventKey } from './sections'
import { fetchMonth, type Sources } from './sources'

const withKeys = (events: WacalEvent[]) => events.map(event => ({ ...event, id: wacalEventKey(event) }))

export function createChanges(sources: Sources) {
  async function change(request: Promise<unknown>, failure = t('wacal.opFailed')) {
    const saved = await succeeds(request, failure)
    if (saved) void sources.reloadEvents()
    return saved
  }

  /** Adds a note or to-do to its day. */
  const adding = <Draft extends TaskDraft>(
    type: 'note' | 'task',
    send: (draft: Draft) => Promise<unknown>,
  ) => {
    const create = createOnce({
      send,
      list: async ({ date }: Draft) => withKeys((await fetchMonth(date.slice(0, 7))).events),
      isAlike: (entry, { date, content }) =>
        entry.type === type && entry.date === date && entry.title === content,
    })
    return (draft: Draft) => change(withLoading(t('common.saving'), create(draft)), t('wacal.saveFailed'))
  }

  async function askAndDelete(title: string, content: string, request: () => Promise<unknown>) {
    if (await askConfirm({ title, content, confirmText: t('common.delete'), tone: 'danger' }))
      await change(ensureDeleted(request), t('wacal.deleteFailed'))
  }

  return {
    addNote: adding<NoteDraft>('note', api.wacal.createNote),
    addTask: adding<TaskDraft>('task', api.wacal.createTodo),

    async toggleDone({ taskId, done }: WacalEvent) {
      if (!taskId) return
      absorbDoubleTap() // the next row is about to move under the finger
      await change(
        repeatIfLost(() => (done ? api.wacal.restoreTodo(taskId) : api.wacal.completeTodo(taskId))),
      )
    },

    /** Asks first. Only notes and the user's own to-dos can be deleted. */
    async remove({ type, noteId, taskId }: WacalEvent) {
      if (type === 'note' && noteId)
        await askAndDelete(t('wacal.deleteNoteTitle'), t('wacal.deleteNoteConfirm'), () =>
          api.wacal.deleteNote(noteId),
        )
      if (type === 'task' && taskId)
        await askAndDelete(t('wacal.deleteTodoTitle'), t('wacal.deleteTodoConfirm'), () =>
          api.wacal.deleteTodo(taskId),
        )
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
