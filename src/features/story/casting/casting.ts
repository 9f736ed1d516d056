import { computed, proxyRefs, ref, shallowReactive, shallowRef } from 'vue'
import { api } from '@/api'
import { ApiError } from '@/api/errors'
import { requireLogin } from '@/api/login'
import type { CastCheck, Castings, StoryRole } from '@/api/modules/story-reader'
import { agentIdOf } from '@/features/doll/doll'
import { askConfirm } from '@/shell/dialogs'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'

export type Casting = ReturnType<typeof useCasting>

const lines = (...parts: (string | undefined)[]) => parts.filter(Boolean).join('\n')

/** Asks the user about a doubtful fit; false when the doll must not or shall not be cast. */
async function isAccepted({ level, reason, hint }: CastCheck): Promise<boolean> {
  if (level === 'block') {
    const content = lines(reason, hint)
    await askConfirm({ tone: 'danger', title: t('story.castBlockedTitle'), content, showCancel: false })
    return false
  }
  if (level !== 'warn') return true
  return askConfirm({
    tone: 'warning',
    title: t('story.castWarnTitle'),
    content: lines(reason, t('story.castWarnBody')),
    confirmText: t('story.castWarnConfirm'),
  })
}

/** Which of the user's dolls plays which role of a story. A doll plays at most one. `CastPicker` shows the choice. */
export function useCasting(storyId: () => string) {
  const dolls = useLoader(async () => (userStore.isLoggedIn() ? (await api.agent.getAgentList()).data : []))
  function loadMissingDolls() {
    if (!dolls.data?.length && !dolls.loading) void dolls.load()
  }
  /** By role id, in the order in which the roles were first cast. */
  const picks = shallowReactive(new Map<string, CastCheck & { agentId: string }>())
  /** The reason of the latest pick, if the user made it despite a warning. */
  const warning = ref('')
  /** The role that the picker is for; it stays set while the picker slides away. */
  const pickerFor = shallowRef<StoryRole>()
  const isPickerOpen = ref(false)

  const castings = computed<Castings>(() =>
    Object.fromEntries([...picks].map(([roleId, { agentId }]) => [roleId, agentId])),
  )

  const isCastElsewhere = (agentId: string, role: StoryRole) =>
    [...picks].some(([roleId, pick]) => roleId !== role.id && pick.agentId === agentId)

  const dollNameOf = (role: StoryRole) =>
    dolls.data?.find(doll => agentIdOf(doll) === picks.get(role.id)?.agentId)?.agentName

  // As a loader, so that no dialog opens after the page has closed.
  const check = useLoader(async (role: StoryRole, agentId: string): Promise<CastCheck> => {
    try {
      return (await api.story.castCheck({ storyId: storyId(), characterId: role.id, agentId })) ?? {}
    } catch (error) {
      if (error instanceof ApiError && error.data?.msg) throw error
      return {} // the check is advice: without an answer the doll is cast
    }
  })

  const cast = exclusive(async (role: StoryRole, agentId: string) => {
    if (isCastElsewhere(agentId, role)) return showToast(t('story.castAlreadyCast'))
    loadMissingDolls()
    check.data = undefined
    await withLoading(t('story.castChecking'), check.load(role, agentId))
    if (check.error) return showFailure(check.error, t('common.fail'))
    const result = check.data as CastCheck | undefined
    if (!result || !(await isAccepted(result))) return
    picks.set(role.id, { ...result, agentId })
    warning.value = (result.level === 'warn' && result.reason) || ''
    isPickerOpen.value = false
  })

  function clear(role: StoryRole) {
    picks.delete(role.id)
    warning.value = ''
    isPickerOpen.value = false
  }

  async function openPicker(role: StoryRole) {
    if (!(await requireLogin())) return
    loadMissingDolls()
    pickerFor.value = role
    isPickerOpen.value = true
  }

  return proxyRefs({
    dolls,
    picks,
    castings,
    warning,
    pickerFor,
    isPickerOpen,
    isCastElsewhere,
    dollNameOf,
    cast,
    clear,
    openPicker,
  })
}
