import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { api } from '@/api'
import { isRefusal } from '@/api/errors'
import type { GroupRoom } from '@/api/modules/groupChat'
import { openSession } from '@/features/group-chat/session'
import { withLoading } from '@/shell/loading'
import { useOpenPage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { ensureDone } from '@/utils/async/write'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import { isOn, readList } from '@/utils/format/values'

export const maxRooms = 3

export type Room = ReturnType<typeof toRoom>

const toRoom = ({ id, roomName, top, members }: GroupRoom) => ({
  id,
  roomName: roomName ?? '',
  isPinned: isOn(top),
  members: readList(members).map(({ agentId, agentName, agentLogo }) => ({
    agentId: String(agentId),
    agentName: agentName ?? '',
    avatar: agentLogo ?? '',
  })),
})

export function useRooms() {
  const openPage = useOpenPage()
  const fetchRooms = async () => (await api.groupChat.getRooms()).data.map(toRoom)
  const list = useLoader(fetchRooms, {
    onError(error) {
      if (list.data) showFailure(error, t('groupChat.loadRoomsFailed'))
    },
  })
  /** A refusal may mean that the room was disbanded on another device. */
  function report(error: unknown, text: string) {
    showFailure(error, text)
    if (isRefusal(error)) void list.load()
  }
  const isFull = computed(() => (list.data?.length ?? 0) >= maxRooms)

  function create() {
    if (isFull.value) showToast(t('groupChat.maxRoomsReached', { max: maxRooms }))
    else void openPage('pages/world/group-create/index')
  }

  const enter = exclusive(async (room: Room) => {
    try {
      const query = await withLoading(t('groupChat.entering'), openSession(room, room.members))
      await openPage('pages/world/group-chat/index', query)
    } catch (error) {
      report(error, t('groupChat.sendFailed'))
    }
  })

  const dialog = ref<'rename' | 'disband'>()
  const dialogRoom = shallowRef<Room>()
  const newName = ref('')
  const submitting = ref(false)

  function ask(kind: 'rename' | 'disband', room: Room) {
    dialog.value = kind
    dialogRoom.value = room
    newName.value = room.roomName
  }

  function closeDialog() {
    dialog.value = undefined
  }

  const change = exclusive(
    submitting,
    async (request: () => Promise<unknown>, done: string, failed: string) => {
      try {
        await request()
        closeDialog()
        showToast(done, { icon: 'success' })
        void list.load()
      } catch (error) {
        report(error, failed)
      }
    },
  )

  const togglePin = exclusive(async ({ id, isPinned }: Room) => {
    try {
      await api.groupChat.setRoomTop(id, !isPinned)
      showToast(t(isPinned ? 'groupChat.untopSuccess' : 'groupChat.topSuccess'), { icon: 'success' })
      await list.load()
    } catch (error) {
      report(error, t('groupChat.topFailed'))
    }
  })

  async function rename() {
    const { id, roomName } = dialogRoom.value!
    const name = newName.value.trim()
    if (!name) return showToast(t('groupChat.renameEmpty'))
    if (name === roomName) return closeDialog()
    await change(
      () => api.groupChat.renameRoom(id, name),
      t('groupChat.renameSuccess'),
      t('groupChat.renameFailed'),
    )
  }

  async function disband() {
    const { id } = dialogRoom.value!
    const isGone = async () => !(await fetchRooms()).some(room => room.id === id)
    await change(
      () => ensureDone(api.groupChat.deleteRoom(id), isGone),
      t('groupChat.disbandSuccess'),
      t('groupChat.disbandFailed'),
    )
  }

  return proxyRefs({
    list,
    isFull,
    create,
    enter,
    togglePin,
    dialog,
    newName,
    submitting,
    ask,
    closeDialog,
    rename,
    disband,
  })
}
