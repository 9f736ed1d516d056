import { onBackPress, pageStack, relaunchPage } from '@/shell/pages'

/** For a settings page: when it is the only page, back leads to the user page instead of the home page. */
export function useBackToUserPage() {
  onBackPress(() => {
    if (pageStack.length > 1) return false
    void relaunchPage('pages/world/user/index')
    return true
  })
}
