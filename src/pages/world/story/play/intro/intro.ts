import { computed, proxyRefs, reactive, ref, watch } from 'vue'
import type { StoryRole } from '@/api/modules/story-reader'
import { useCasting } from '@/features/story/casting/casting'
import { t } from '@/texts'
import { useTimer } from '@/utils/async/timer'
import { readList } from '@/utils/format/values'
import type { Play } from '../play'

export type Intro = ReturnType<typeof createIntro>

/** The reader's role comes first, under a head of its own, when there are other roles too. */
function groupRoles(roles: StoryRole[]): { head?: 'You' | 'Others'; roles: StoryRole[] }[] {
  const own = roles.filter(({ cast }) => cast === 'reader')
  const others = roles.filter(role => !own.includes(role))
  if (!own.length || !others.length) return roles.length ? [{ roles }] : []
  return [
    { head: 'You', roles: own },
    { head: 'Others', roles: others },
  ]
}

/** What precedes the reading: the roles and their casting, and the moment at which it all fades in. */
export function createIntro(play: Play) {
  const casting = useCasting(() => play.storyId)
  if (play.castPending) void casting.dolls.load()

  const isVisible = ref(false)
  const coverReady = ref(false)
  const reveal = useTimer()
  watch([() => play.state ?? (play.playId ? undefined : play.detail), coverReady], ([content]) => {
    if (content) reveal.start(coverReady.value ? 520 : 800, () => (isVisible.value = true))
  })

  const castable = computed(() => readList(play.detail?.castableCharacters))
  const groups = computed(() =>
    groupRoles(play.detail?.characters?.length ? play.detail.characters : castable.value),
  )
  const castMode = computed(() => play.castPending && castable.value.length > 0)
  const reasonLine = computed(() => [...casting.picks.values()].findLast(({ reason }) => reason)?.reason)

  /** The roles that the entry doll did not get. Their buttons open the picker, or no other doll could have them. */
  const refusedRoles = reactive(new Set<string>())

  /** The doll that the page was opened for, while it has no role and this role has no doll. */
  function entryDollFor(role: StoryRole) {
    if (!play.agentId || casting.picks.has(role.id) || refusedRoles.has(role.id)) return undefined
    return casting.isCastElsewhere(play.agentId, role) ? undefined : play.agentId
  }

  /** The text of a role's button, or of its label when it cannot be cast. */
  function labelsOf(role: StoryRole): { pick?: string; lock?: string } {
    if (castMode.value && role.castable !== false) {
      if (casting.picks.has(role.id)) return { pick: casting.dollNameOf(role) || t('story.castPicked') }
      return { pick: t(entryDollFor(role) ? 'story.castPlayThis' : 'story.castPick') }
    }
    if (!castMode.value && !play.isPreview) return {}
    return { lock: t(role.cast === 'reader' ? 'story.castReaderRole' : 'story.castLocked') }
  }

  async function onCastTap(role: StoryRole) {
    const entryDoll = entryDollFor(role)
    if (!entryDoll) return casting.openPicker(role)
    await casting.cast(role, entryDoll)
    if (!casting.picks.has(role.id)) refusedRoles.add(role.id)
  }

  const begin = () => play.begin(casting.castings)

  return proxyRefs({ casting, isVisible, coverReady, groups, reasonLine, labelsOf, onCastTap, begin })
}
