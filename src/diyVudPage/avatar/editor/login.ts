import { t } from '@/texts'
import { requireLogin } from '@/utils/app/require-login'

export const requireEditorLogin = () => requireLogin({ content: t('avatarBuilder.loginTip') })
