import { proxyRefs, ref, watch } from 'vue'
import { useAdoption } from '@/features/doll/adoption'
import { onPageShow, openPage } from '@/shell/pages'
import { t } from '@/texts'
import { isSignedIn, requireLogin } from '@/api/login'
import type { Browse } from './browse'

/** What needs a login on the doll page: adopting, a trial chat and a report. */
export function createActions(browse: Browse, adoptOnOpen: boolean) {
  const trialDraft = ref('')
  const reportOpen = ref(false)
  let wantsToAdopt = adoptOnOpen
  let isOfferingLogin = false
  let leftForTrial = false

  const adoption = useAdoption(
    () => browse.current!.agentId,
    copyId => Object.assign(browse.current!, { isAdopted: true, copyId }),
  )

  /** Like `requireLogin`. What was loaded without a login lacks whether the user has adopted the doll. */
  async function logIn(offer?: Parameters<typeof requireLogin>[0]): Promise<boolean> {
    if (isSignedIn()) return true
    if (!(await requireLogin(offer))) return false
    await browse.refresh()
    return true
  }

  async function adopt() {
    if (!(await logIn())) return
    const { isAdopted, copyId } = browse.current!
    adoption.open = !isAdopted || !copyId
    if (!adoption.open) await openPage('homeCom/role-config/index', { agentId: copyId })
  }

  /** The login may have expired since the dialog opened. */
  async function confirmAdoption(name: string) {
    if (!(await logIn())) return
    if (browse.current!.isAdopted) await adopt()
    else await adoption.confirm(name)
  }

  /** An adoption link only opens the dialog. For a visitor the wish lasts until the login is declined. */
  async function openAdoptIntent() {
    const doll = browse.current
    if (!wantsToAdopt || !doll || isOfferingLogin) return
    if (isSignedIn()) {
      wantsToAdopt = false
      adoption.open = !doll.isOwn && !doll.isAdopted
      return
    }
    isOfferingLogin = true
    wantsToAdopt = await logIn({ content: t('world.loginToAdopt') })
    isOfferingLogin = false
    if (wantsToAdopt) void openAdoptIntent()
  }

  async function goTrialChat() {
    if (!(await requireLogin())) return
    const { agentId, name, logo, ownerAvatar } = browse.current!
    const msg = trialDraft.value.trim()
    const query = { agentId, trial: 1, agentName: name, avatar: logo || ownerAvatar, msg }
    leftForTrial = await openPage('pages/world/chat/index', query)
    if (leftForTrial) trialDraft.value = ''
  }

  async function report() {
    reportOpen.value = await requireLogin()
  }

  watch(() => browse.current, openAdoptIntent)
  onPageShow(() => {
    void openAdoptIntent()
    // The doll may have been adopted in the chat.
    if (leftForTrial) void browse.refresh()
    leftForTrial = false
  })

  return proxyRefs({
    trialDraft,
    reportOpen,
    adoption,
    adopt,
    confirmAdoption,
    goTrialChat,
    report,
  })
}
