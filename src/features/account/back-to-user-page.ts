import { useBackFallback } from '@/shell/back-fallback'

/** For the pages that the user page leads to. */
export const useBackToUserPage = () => useBackFallback('pages/world/user/index')
